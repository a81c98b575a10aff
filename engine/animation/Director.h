#pragma once

#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/Timeline.h"

namespace Engine
{
/// Plays a timeline with objects of the scene, whatever their own animations do meanwhile.
///
///   { "type": "Engine.Director", "Timeline": "Assets/Intro/intro.asset", "Bound": { "Hero": "@Deck/Hero" } }
class Director : public AnimationPlayer
{
public:
    /// One of the timeline's, but the director's own: what is changed here stays here.
    struct Track : Engine::Timeline::Track
    {
        /// What it moves: a scene object, or any component of it.
        Ref<Object> Bound{};
    };

    Ref<Engine::Timeline> Timeline() const { return mTimeline; }
    /// Tracks of the same names keep their objects.
    void SetTimeline(const Ref<Engine::Timeline> &aTimeline);

    /// Of those that move the same object, the first counts most.
    const std::vector<std::shared_ptr<Track>> &Tracks() const { return mTracks; }
    void SetTracks(std::vector<std::shared_ptr<Track>> aTracks);
    /// The first of that name, or none.
    std::shared_ptr<Track> Find(const std::string &aTrack) const;

    /// What the tracks move, by their names.
    using Bindings = std::unordered_map<std::string, Ref<Object>>;
    Bindings Bound() const;
    void SetBound(Bindings aBound);

    bool PlaysAtStart = true;
    EAnimationWrap Wrap = EAnimationWrap::ONCE;

    /// Goes on from where it stands, or from the beginning after its end.
    void Play();
    /// All stays as it is seen.
    void Pause();
    /// Goes back to its beginning, and leaves the objects alone.
    void Stop();
    bool IsPlaying() const { return mState == EState::PLAYING; }

    /// In seconds, within its length.
    float Time() const { return float(TimeAt(mTime, Length(), Wrap)); }
    void SetTime(float aTime) { mTime = aTime; }
    /// Until the last clip ends.
    float Length() const;

    void Advance(float aSeconds) override;
    /// Shows its time now, also while it is stopped.
    void Sample();

    void OnStart() override;

protected:
    bool IsLast() const override { return true; }

private:
    enum class EState : uint8_t
    {
        STOPPED,
        PAUSED,
        PLAYING,
    };

    void CallEvents(double aFrom, double aTo) const;

    Ref<Engine::Timeline> mTimeline;
    std::vector<std::shared_ptr<Track>> mTracks;
    Bindings mBound; // by track, also for those of a later timeline
    std::unordered_map<Ref<SceneObject>, std::shared_ptr<AnimationPose>> mPoses;
    double mTime = 0; // all rounds included
    EState mState = EState::STOPPED;
};
}
