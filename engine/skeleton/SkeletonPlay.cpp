/*
 * Keeps the clock of one animation and finds out which events and ends of rounds it has passed.
 * Advance moves the time and the mix on, then Tell adds the moments to the caller's list instead
 * of calling anybody itself.
 */
#include "engine/skeleton/SkeletonPlay.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

namespace Engine
{
static const auto description = Describe<SkeletonPlay>("Engine.SkeletonPlay")
                                    .Members<&SkeletonPlay::OnComplete, &SkeletonPlay::Loops, &SkeletonPlay::Mix>()
                                    .Property<&SkeletonPlay::Name>()
                                    .Property<&SkeletonPlay::Length>()
                                    .Property<&SkeletonPlay::Time, &SkeletonPlay::SetTime>();

const std::string &SkeletonPlay::Name() const
{
    static const std::string NONE;
    return mAnimation ? mAnimation->Name : NONE;
}

void SkeletonPlay::SetTime(float aTime)
{
    mTime = aTime > 0 ? aTime : 0; // also if it is NaN
    // At 0 it goes below 0, since only what comes after mTold is told: an event at time 0 would be
    // lost otherwise.
    mTold = mTime > 0 ? mTime : -1;
}

float SkeletonPlay::TimeShown() const
{
    const double length = mAnimation->Length;
    if (!(length > 0)) return 0;
    // With a length of 1, a time of 2.5 shows 0.5 if it loops and 1 if not.
    return float(Loops ? std::fmod(mTime, length) : std::min(mTime, length));
}

void SkeletonPlay::Advance(double aSeconds, bool aIsLast, Moments &aMoments)
{
    mTime += aSeconds;
    mMixed += aSeconds;
    mIsNew = false;
    if (mAnimation) Tell(aIsLast, aMoments);
}

void SkeletonPlay::Tell(bool aIsLast, Moments &aMoments)
{
    const double length = mAnimation->Length, from = mTold, to = mTime + Time::TOLERANCE;
    mTold = to;
    constexpr int MOST = 100; // of a mad haste, only the last rounds are told
    const double last = Loops && length > 0 ? std::floor(to / length) : 0,
                 rounds = last > 0 && from > 0 ? last - std::floor(from / length) : last;
    // With a length of 1, going from 0.9 to 2.1 in a loop visits rounds 0, 1 and 2: the ends at 1
    // and 2 are told, and events up to 0.1 in the last.
    for (int left = rounds < MOST ? std::max(int(rounds), 0) : MOST; left >= 0; --left)
    {
        const double round = last - left;
        // That round has only just begun, and another animation may take over, so its events at 0
        // are held back.
        if (aIsLast && round > 0 && round * length > mTime - Time::TOLERANCE) break;
        const auto isNow = [&](double aTime) { return round * length + aTime > from && round * length + aTime <= to; };
        for (size_t i = 0; i < mAnimation->Events.size(); ++i)
            if (const float time = mAnimation->Events[i].Time; time <= length && isNow(time))
                aMoments.push_back(int32_t(i));
        if (isNow(length)) aMoments.push_back(-1);
    }
}
}
