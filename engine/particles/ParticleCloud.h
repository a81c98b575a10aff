#pragma once

#include "engine/particles/CurveTable.h"
#include "engine/particles/ParticleSettings.h"

#include <array>
#include <span>

namespace Engine
{
/// The particles that a system has at the moment. Each of their properties is an array of its own, so that the
/// processor works on several particles at a time.
class ParticleCloud
{
public:
    enum EField : size_t
    {
        X,
        Y,
        Z,
        SPEED_X, // its own speed
        SPEED_Y,
        SPEED_Z,
        WAY_X, // that and the wind
        WAY_Y,
        WAY_Z,
        LIFE, // the part that is over: from 0 to 1
        PACE, // how much of it goes by in a second
        SIZE,
        ANGLE, // in degrees
        SPIN,  // each second
        CHANCE,
        RED,
        GREEN,
        BLUE,
        ALPHA,
        FIELDS,
    };
    /// What may differ between them, and change in the course of their lives.
    enum EChange : size_t
    {
        GRAVITY,
        FORCE_X,
        FORCE_Y,
        FORCE_Z,
        VELOCITY_X,
        VELOCITY_Y,
        VELOCITY_Z,
        LIMIT,
        LIMIT_X,
        LIMIT_Y,
        LIMIT_Z,
        SPINNING,
        SPINNING_BY_SPEED,
        SIZING,
        SIZING_BY_SPEED,
        TRAIL,
        CHANGES,
    };

    /// Counts some that are dead already, too: their `LIFE` is 1.
    size_t Count() const { return mFields[X].size(); }
    size_t CountLiving() const;
    const float *operator[](EField aField) const { return mFields[aField].data(); }
    void Clear();

    /// A new one; the fields that say where it is, how it is and how long it lives are given.
    void Add(const ParticleSettings &aSettings, const std::array<float, FIELDS> &aParticle, const Vector3 &aDown,
             float aAge);
    /// So many seconds go by. Down is where gravity leads to.
    void Step(const ParticleSettings &aSettings, const Vector3 &aDown, float aSeconds);

    /// What each has of it, from the given one on: the times are where it stands in the curve.
    void Read(EChange aChange, const ParticleRange &aRange, const float *aTimes, std::span<float> aValues,
              size_t aFirst = 0);
    /// Where each stands between those speeds, from the given one on: from 0 to 1.
    void ReadSpeeds(const ParticleSpeeds &aSpeeds, std::span<float> aTimes, size_t aFirst = 0) const;

    /// Where they were, for their trails, the latest first; and before that, where they were born.
    struct Past
    {
        std::array<std::vector<float>, 3> Points;
    };
    /// Each so many seconds before the one ahead of it, and the first so many before now.
    const std::vector<Past> &Pasts() const { return mPasts; }
    float PastsApart() const { return mPastsApart; }
    float PastAge() const { return mPastAge; }

private:
    float *Field(EField aField) { return mFields[aField].data(); }
    void Push(EChange aChange, const ParticleRange &aRange, const float *aTimes, EField aField, float aFactor);
    void Slow(const ParticleLimit &aLimit, float aSeconds);
    void Remember(const ParticleTrails &aTrails, float aSeconds);
    void RemoveDead();

    std::array<std::vector<float>, FIELDS> mFields;
    std::array<CurveTable, CHANGES> mTables;
    std::vector<Past> mPasts;
    float mPastsApart = 0, mPastAge = 0;
};

/// Room for a number for each particle, until the next one asks.
std::span<float> ParticleScratch(size_t aNumber, size_t aCount);
}
