#pragma once

#include "engine/particles/ParticleSettings.h"

namespace Engine
{
/// Decides when particles are born.
class ParticleEmitter
{
public:
    struct Birth
    {
        /// Seconds until the end of the step.
        float Age;
        /// How much of the system's duration is over, from 0 to 1.
        float Moment;
    };

    /// Anew from that time on, in seconds.
    void Begin(double aTime, uint32_t aSeed);
    void End() { mIsOn = false; }
    /// More may be born, also so many seconds later.
    bool IsOn(const ParticleSettings &aSettings, double aLater = 0) const;
    /// Since the beginning, or since that of the round.
    double Time(const ParticleSettings &aSettings) const;
    /// Something is to happen at once.
    bool IsFresh() const { return mIsOn && mIsFresh; }

    /// So many seconds go by. Those born meanwhile are added, the earliest first, but no more than that.
    void Advance(const ParticleSettings &aSettings, double aSeconds, size_t aMost, std::vector<Birth> &aBirths);
    /// Time goes by, and nobody will know of those born meanwhile.
    void Skip(const ParticleSettings &aSettings, double aSeconds);

private:
    void AddSteadily(const ParticleSettings &aSettings, double aFrom, double aTo, size_t aMost,
                     std::vector<Birth> &aBirths);
    void AddBursts(const ParticleSettings &aSettings, double aFrom, double aTo, size_t aMost,
                   std::vector<Birth> &aBirths) const;

    uint32_t mSeed = 0;
    double mTime = 0; // since the beginning
    double mDue = 0;  // of the next one, the part that has come together
    bool mIsOn = false, mIsFresh = false;
};
}
