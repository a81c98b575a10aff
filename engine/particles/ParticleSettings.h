#pragma once

#include "engine/animation/Gradient.h"
#include "engine/particles/ParticleRange.h"
#include "engine/render/Sprite.h"

namespace Engine
{
/// Where particles are born, and which way they go. The object that they belong to places, turns and stretches it.
struct ParticleShape
{
    enum class EKind : int32_t
    {
        POINT,  // every way
        SPHERE, // outwards
        CONE,   // upwards from a disc, and apart
        BOX,    // upwards
        EDGE,   // upwards from a line along x
    };

    EKind Kind = EKind::CONE;
    /// Of the sphere, and of the cone's disc.
    float Radius = 0.1f;
    /// Between the cone's side and its middle, in degrees.
    float Angle = 25;
    /// Of the box; x is the length of the edge.
    Vector3 Size{1};
    /// Of the sphere and the disc: nothing comes from further inside than this part of the radius.
    float Hollow = 0;
};

/// Many at once.
struct ParticleBurst
{
    /// In seconds, from the beginning of each round.
    float Time = 0;
    ParticleRange Count = 30;
    /// How often, and how many seconds apart.
    int32_t Rounds = 1;
    float Every = 1;
};

/// One colour for all, or any between two for each.
struct ParticleColor
{
    Color From, To;

    ParticleColor() = default;
    ParticleColor(Color aColor) : From(aColor), To(aColor) {}
    ParticleColor(Color aFrom, Color aTo) : From(aFrom), To(aTo) {}
};

/// What is faster than this slows down.
struct ParticleLimit
{
    static constexpr float UNLIMITED = 1e9f;

    ParticleRange Speed = UNLIMITED;
    /// Along each axis alone.
    ParticleRange X = UNLIMITED, Y = UNLIMITED, Z = UNLIMITED;
    /// How quickly: of what is too much, some two thirds are gone after a second divided by it.
    float Damping = 5;
};

/// Speeds between which something changes: from what a curve or gradient has at 0 to what it has at 1.
struct ParticleSpeeds
{
    float From = 0, To = 1;

    ParticleSpeeds() = default;
    ParticleSpeeds(float aFrom, float aTo) : From(aFrom), To(aTo) {}
};
struct ParticleColorBySpeed
{
    Gradient Colors;
    ParticleSpeeds Speeds;
};
struct ParticleRangeBySpeed
{
    ParticleRange Value;
    ParticleSpeeds Speeds;
};

/// A picture of many frames.
struct ParticleSheet
{
    /// How it is cut, from the top left corner on.
    int32_t Columns = 1, Rows = 1;
    /// How often a particle goes through all frames in its life. At 0 it keeps one, by chance.
    float Rounds = 1;
};

/// What particles leave behind them for a while.
struct ParticleTrails
{
    bool Enabled = false;
    /// How far back they reach, in seconds.
    float Time = 0.5f;
    /// In parts of the particle's size; the curve goes from the particle to the end.
    ParticleRange Width = AnimationCurve::Linear(0, 1, 1, 0);
    /// From the particle to the end; multiplied by the particle's own colour.
    Gradient Colors{{{0, {}}, {1, {1, 1, 1, 0}}}};
};

/// How particles are born, move and look. All may be changed at any time.
struct ParticleSettings
{
    /// In seconds. When it is over, all begins anew, or no more are born.
    float Duration = 5;
    bool Loops = true;
    /// Begins as if it had been there for long.
    bool Prewarmed = false;
    /// Whether particles are born at all; time goes on without.
    bool Emits = true;
    /// Each second.
    ParticleRange Rate = 10;
    std::vector<ParticleBurst> Bursts;
    /// No more are born while there are so many.
    int32_t MaxCount = 1000;
    ParticleShape Shape;

    enum class ESpace : int32_t
    {
        LOCAL, // particles move with the object
        WORLD, // they stay where they are
    };
    ESpace Space = ESpace::LOCAL;
    enum class EScaling : int32_t
    {
        ALL,   // the object's scale is that of the particles, too
        SHAPE, // it only stretches where they are born
    };
    EScaling Scaling = EScaling::ALL;

    // What a particle is born with.
    ParticleRange Lifetime{2, 4};
    ParticleRange StartSpeed{0.5f, 1};
    ParticleRange StartSize{0.1f, 0.25f};
    /// In degrees.
    ParticleRange StartAngle;
    ParticleColor StartColor;

    // How it moves, in units and seconds.
    /// Faster and faster downwards.
    ParticleRange Gravity;
    /// Beside its own speed, within the `Space`.
    ParticleVector Velocity;
    /// Faster and faster that way.
    ParticleVector Force;
    ParticleLimit Limit;
    /// In degrees each second, clockwise.
    ParticleRange Spin;
    ParticleRangeBySpeed SpinBySpeed;

    // How it looks, in parts of what it was born with.
    Gradient ColorOverLife{{{0, {1, 1, 1, 0}}, {0.2f, {}}, {0.6f, {}}, {1, {1, 1, 1, 0}}}};
    ParticleColorBySpeed ColorBySpeed;
    ParticleRange SizeOverLife = 1;
    ParticleRangeBySpeed SizeBySpeed{1, {}};

    /// What is shown, each particle one of them, or one after the other: all of one picture. Without any, it is the
    /// material's "_MainTex", or else a soft dot.
    std::vector<Ref<Sprite>> Sprites;
    /// How that picture is cut, if it isn't yet.
    ParticleSheet Sheet;
    ParticleTrails Trails;
};
}
