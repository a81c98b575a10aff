#pragma once

#include "engine/animation/AnimationCurve.h"

namespace Engine
{
/// A number for particles: one for all, any between two for each, or one that changes in the course of time.
///
///   "StartSpeed": 2,
///   "StartSize": [0.1, 0.3],
///   "SizeOverLife": [[0, 0], [0.2, 1], [1, 0]],
///   "Spin": { "From": -90, "To": 90, "Curve": [[0, 1], [1, 0]] }
struct ParticleRange
{
    float From = 0, To = 0;
    /// From 0 to 1: what it is multiplied by. Of what a particle is born with, over the system's duration; otherwise
    /// over the particle's life.
    AnimationCurve Curve;
    /// All is multiplied by it: for scripts that change the size of a whole effect.
    float Factor = 1;

    ParticleRange() = default;
    ParticleRange(float aValue) : From(aValue), To(aValue) {}
    ParticleRange(float aFrom, float aTo) : From(aFrom), To(aTo) {}
    ParticleRange(AnimationCurve aCurve) : From(1), To(1), Curve(std::move(aCurve)) {}

    /// What a particle gets by chance, which is from 0 to 1.
    float At(float aChance, float aTime) const
    {
        const float value = (From + (To - From) * aChance) * Factor;
        return Curve.Keys().empty() ? value : value * Curve.Evaluate(aTime);
    }
    /// Whether all particles have that value all their lives.
    bool Is(float aValue) const { return From * Factor == aValue && To * Factor == aValue && Curve.Keys().empty(); }
    /// No particle gets more, nor less than that below 0.
    float Most() const;
};

/// Such a number along each axis: "[0, [1, 2], 0]", for example.
struct ParticleVector
{
    ParticleRange X, Y, Z;

    ParticleVector() = default;
    ParticleVector(ParticleRange aX, ParticleRange aY, ParticleRange aZ)
        : X(std::move(aX)), Y(std::move(aY)), Z(std::move(aZ))
    {
    }

    bool Is(float aValue) const { return X.Is(aValue) && Y.Is(aValue) && Z.Is(aValue); }
    float Most() const { return X.Most() + Y.Most() + Z.Most(); }
};
}
