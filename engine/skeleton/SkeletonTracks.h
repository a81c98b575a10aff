#pragma once

#include "engine/skeleton/SkeletonPlay.h"

namespace Engine
{
/// What a figure plays: one animation on each track, where higher tracks change what lower ones have left. Tracks are
/// numbers that scripts choose, mostly from 0.
class SkeletonTracks
{
public:
    using Play = std::shared_ptr<SkeletonPlay>;

    /// Any of the animations has come to its end, as in `SkeletonPlay::OnComplete`.
    Delegate<void(Play)> OnComplete;
    /// An animation has come to an event: its name, its argument, and where it comes from.
    Delegate<void(const std::string &, const Value &, Play)> OnEvent;

    /// In place of all that the track plays or has before it. None if there is no such animation; "" is the first.
    Play Set(int32_t aTrack, const std::string &aAnimation, bool aLoops);
    /// In so many seconds, or as long after the beginning of another that the track has still to play before it. With
    /// 0, when the one before it ends; less than 0 is as long before its end.
    Play Add(int32_t aTrack, const std::string &aAnimation, bool aLoops, float aDelay);
    /// Fades out within so many seconds.
    void Stop(int32_t aTrack, float aSeconds);

    /// None if the track is idle.
    Play Current(int32_t aTrack) const;
    /// The current ones of all tracks.
    std::vector<Play> All() const;

    /// Stops all, and goes on with another skeleton or none. Warnings name what shows it.
    void Restart(std::shared_ptr<const SkeletonRig> aRig, const Object &aFigure);
    /// Goes on by that time, and then tells what has happened: whoever hears of it may change all of this.
    void Advance(double aSeconds);
    /// Whoever waits for the end of what is played now, or is to come, isn't told.
    void ForgetEnds();
    void AddTo(SkeletonPose &aPose) const;

private:
    struct Track
    {
        std::vector<Play> Playing; // the current one is the last; the others fade out
        std::vector<Play> Next;
    };
    struct Happening
    {
        Play What;
        int32_t Event; // -1 for its end
    };
    using Happenings = std::vector<Happening>;

    Play Make(int32_t aTrack, const std::string &aAnimation, bool aLoops) const;
    /// There is nothing that an animation could take the place of.
    bool IsIdle(int32_t aTrack) const;
    /// At once, whatever the track was doing.
    void Take(int32_t aTrack, const Play &aNext);
    static void Advance(Track &aTrack, double aSeconds, Happenings &aHappenings);
    void Tell(const Happening &aHappening) const;

    std::shared_ptr<const SkeletonRig> mRig;
    Ref<const Object> mFigure;
    std::map<int32_t, Track> mTracks;
};
}
