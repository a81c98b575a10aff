#pragma once

#include "engine/core/Delegate.h"
#include "engine/skeleton/SkeletonPose.h"

namespace Engine
{
/// An animation of a skeleton on its way through time.
class SkeletonPlay
{
public:
    /// Once a round. Not if another animation comes before the end.
    Delegate<void(std::shared_ptr<SkeletonPlay>)> OnComplete;
    bool Loops = false;
    /// Seconds in which it takes the place of what was there before; 0 on a track that was idle.
    float Mix = 0;

    /// Empty for one that only lets the last one fade.
    const std::string &Name() const;
    /// Of one round, in seconds.
    float Length() const { return mAnimation ? mAnimation->Length : Mix; }
    /// Since it began, with all rounds. Events that a new time passes over aren't told.
    float Time() const { return float(mTime); }
    void SetTime(float aTime);

private:
    friend class SkeletonTracks;

    /// What has come in its time, by its number among the animation's events; -1 for the end of a round.
    using Moments = std::vector<int32_t>;

    /// Another may come then, so that no further round begins.
    void Advance(double aSeconds, bool aIsLast, Moments &aMoments);
    /// The moments after the last told one up to now.
    void Tell(bool aIsLast, Moments &aMoments);
    /// How far it has taken the place of the last one, from 0 to 1.
    float Weight() const { return mMixed < Mix ? float(mMixed / Mix) : 1; }
    float TimeShown() const;

    std::shared_ptr<const SkeletonRig::Animation> mAnimation;
    double mTime = 0, mMixed = 0;
    double mTold = -1;   // all up to that time
    double mDelay = 0;   // while it waits: when the one before it has come so far
    bool mIsNew = true;  // no time has gone by yet
    bool mIsOff = false; // somebody wanted another one: it tells no more
    std::vector<float> mTurns;
};
}
