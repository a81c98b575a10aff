/*
 * Turns the passing of time into births: a step looks for bursts whose moment falls within it, and
 * adds to a running fraction of a particle for the steady rate. `Begin` has to come first, as it
 * sets the clock, the seed and that fraction; `Advance` and `Skip` then move the clock on. The
 * settings are handed in at each call, so they may change between steps.
 */
#include "engine/particles/ParticleEmitter.h"

#include "engine/particles/ParticleChance.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
namespace
{
constexpr double SHORTEST_ROUND = 0.01;

double Round(const ParticleSettings &aSettings) { return std::max(double(aSettings.Duration), SHORTEST_ROUND); }

// Exactly at the end of the first round this gives 1 and not 0: with a duration of 2, a time of 2
// gives 1 and a time of 5 gives 0.5.
float MomentAt(const ParticleSettings &aSettings, double aTime)
{
    const double round = Round(aSettings);
    return float(aTime > round ? std::fmod(aTime, round) / round : aTime / round);
}

/// How many are meant, whatever a script has written there.
size_t Number(double aCount, size_t aMost) { return aCount >= 1 ? size_t(std::min(aCount, double(aMost))) : 0; }
}

void ParticleEmitter::Begin(double aTime, uint32_t aSeed)
{
    mSeed = aSeed;
    mTime = std::isfinite(aTime) ? std::max(aTime, 0.0) : 0;
    // A whole particle is due already, so with a steady rate the first is born right at the start.
    mDue = 1;
    mIsOn = true;
    mIsFresh = mTime == 0;
}

bool ParticleEmitter::IsOn(const ParticleSettings &aSettings, double aLater) const
{
    if (!mIsOn || aSettings.Loops || (mIsFresh && aLater == 0)) return mIsOn;
    double end = aSettings.Duration;
    // Without a steady rate nothing comes after the last burst, so the end may come before the
    // duration is over.
    if (aSettings.Rate.Is(0))
    {
        double last = 0;
        for (const ParticleBurst &burst : aSettings.Bursts)
            last = std::max(last, burst.Time + double(burst.Rounds - 1) * burst.Every);
        end = std::min(end, last);
    }
    return mTime + aLater < end;
}

double ParticleEmitter::Time(const ParticleSettings &aSettings) const
{
    return aSettings.Loops ? std::fmod(mTime, Round(aSettings)) : std::min(mTime, double(aSettings.Duration));
}

void ParticleEmitter::Skip(const ParticleSettings &aSettings, double aSeconds)
{
    const double due = mDue + double(aSettings.Rate.At(0.5f, MomentAt(aSettings, mTime))) * aSeconds;
    mDue = std::isfinite(due) ? due - std::floor(due) : 0;
    mTime += aSeconds;
    mIsFresh = false;
}

void ParticleEmitter::Advance(const ParticleSettings &aSettings, double aSeconds, size_t aMost,
                              std::vector<Birth> &aBirths)
{
    if (!IsOn(aSettings)) return;
    const double from = mTime, to = mTime + aSeconds;
    if (aSettings.Emits)
    {
        // A burst has to be later than the start of the step, so one at 0 needs a start below 0.
        AddBursts(aSettings, std::exchange(mIsFresh, false) ? -1 : from, to, aMost, aBirths);
        AddSteadily(aSettings, from, to, aMost, aBirths);
        // Sorted before the cut, so that it drops the latest.
        std::ranges::stable_sort(aBirths, std::greater(), &Birth::Age);
        if (aBirths.size() > aMost) aBirths.resize(aMost);
    }
    mIsFresh = false;
    mTime = to;
}

void ParticleEmitter::AddSteadily(const ParticleSettings &aSettings, double aFrom, double aTo, size_t aMost,
                                  std::vector<Birth> &aBirths)
{
    const double end = aSettings.Loops ? aTo : std::min(aTo, double(aSettings.Duration));
    const double rate = aSettings.Rate.At(0.5f, MomentAt(aSettings, aFrom));
    if (!(rate > 0) || end < aFrom) return;
    // With 0.4 due, a rate of 10 and a step of 0.25 this makes 2.9: two are born, 0.06 and 0.16
    // after the start, and 0.9 is kept for the next step.
    const double before = mDue, due = before + rate * (end - aFrom);
    const size_t count = Number(due, aMost);
    for (size_t i = 1; i <= count; ++i)
    {
        const double time = aFrom + std::max(double(i) - before, 0.0) / rate;
        aBirths.push_back({float(aTo - time), MomentAt(aSettings, time)});
    }
    mDue = std::isfinite(due) ? due - std::floor(due) : 0;
}

void ParticleEmitter::AddBursts(const ParticleSettings &aSettings, double aFrom, double aTo, size_t aMost,
                                std::vector<Birth> &aBirths) const
{
    constexpr int32_t MOST_ROUNDS = 1000;
    const double length = Round(aSettings);
    for (const ParticleBurst &burst : aSettings.Bursts)
        for (int32_t i = 0; i < std::min(burst.Rounds, MOST_ROUNDS); ++i)
        {
            const double first = burst.Time + double(i) * burst.Every;
            if (!(first >= 0) || first > length) continue;
            // Leads to the first repetition after the start of the step: with a length of 2, a
            // burst at 0.5 and a start of 4.4 it is 2, so the time is 4.5.
            const double past = aSettings.Loops ? std::max(std::floor((aFrom - first) / length) + 1, 0.0) : 0;
            const double time = first + past * length;
            if (!(time > aFrom && time <= aTo)) continue;
            const float moment = MomentAt(aSettings, time);
            const float chance = ParticleChance(mSeed, uint32_t(std::fmod(time * 1000, 1e9)), uint32_t(i)).Next();
            aBirths.insert(aBirths.end(), Number(double(burst.Count.At(chance, moment)) + 0.5, aMost),
                           {float(aTo - time), moment});
        }
}
}
