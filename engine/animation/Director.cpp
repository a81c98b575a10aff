/*
 * Moves scene objects along a timeline. `Advance` adds to the running time, calls the events of
 * the stretch just passed and then lets `Sample` show the new time. `Sample` blends the animation
 * tracks into one pose for each target, switches the targets of activation tracks, and writes the
 * poses last. Tracks and clips are copied from the asset, and bindings are kept by track name, so
 * they outlast a change of timeline.
 */
#include "engine/animation/Director.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto tracks =
    Describe<Director::Track, Timeline::Track>("Engine.Director.Track").Members<&Director::Track::Bound>();
static const auto description = Describe<Director, AnimationPlayer>("Engine.Director")
                                    .Property<&Director::Timeline, &Director::SetTimeline>()
                                    .Property<&Director::Tracks, &Director::SetTracks>()
                                    .Derived<&Director::Bound, &Director::SetBound>()
                                    .Members<&Director::Find, &Director::PlaysAtStart, &Director::Wrap, &Director::Play,
                                             &Director::Pause, &Director::Stop, &Director::Sample>()
                                    .Derived<&Director::IsPlaying>()
                                    .Derived<&Director::Time, &Director::SetTime>()
                                    .Derived<&Director::Length>();

namespace
{
// A component stands for the object that owns it. Null if nothing is bound, or something that is
// neither; callers then skip the track.
SceneObject *TargetOf(const Director::Track &aTrack)
{
    Object *bound = aTrack.Bound.Get();
    if (bound && bound->Is(ClassOf<Component>())) return &static_cast<Component *>(bound)->Owner();
    return bound && bound->Is(ClassOf<SceneObject>()) ? static_cast<SceneObject *>(bound) : nullptr;
}

/// A clip at a time of the timeline, before and after it too.
AnimationPlay PlayAt(const Timeline::Clip &aClip, double aTime)
{
    // A clip from 2 with a length of 1.5 gives 0 at time 1, 1 at time 3 and 1.5 at time 5. Only a
    // clip with a length of its own uses the animation's wrap, since it may outlast the animation.
    return {.Clip = aClip.Animation,
            .Time = std::clamp<double>(aTime, aClip.Start, aClip.End()) - aClip.Start,
            .Wrap = aClip.Length > 0 ? EAnimationWrap::OWN : EAnimationWrap::HOLD};
}

void AddTo(AnimationPose &aPose, const Timeline::Track &aTrack, double aTime)
{
    const Timeline::Clip *current = nullptr, *last = nullptr; // the latest that has begun, and the one before it
    for (const auto &clip : aTrack.Clips)
    {
        // Clips may stand in any order. With starts 0, 5 and 3 at time 6, the second displaces the
        // first, and the third then replaces it as the one before. Of equal starts, the later in
        // the list wins.
        if (!clip || !clip->Animation || clip->Start > aTime) continue;
        if (!current || clip->Start >= current->Start) last = std::exchange(current, clip.get());
        else if (!last || clip->Start >= last->Start) last = clip.get();
    }
    if (!current) return;
    AnimationPlay play = PlayAt(*current, aTime);
    // With one clip until 4 and the next from 3.5, time 3.75 gives the next 0.25 / 0.5 = 0.5. The
    // divisor is above zero, because the earlier clip ends after a time that the later one has
    // already reached.
    if (last && last->End() > aTime) play.Weight = float(aTime - current->Start) / (last->End() - current->Start);
    play.AddTo(aPose);
    // `last` is set whenever the line above has lowered the weight; otherwise this relies on a
    // play's weight being 1 from the start.
    if (play.Weight < 1) PlayAt(*last, aTime).AddTo(aPose); // the one before is seen for the rest
}
}

void Director::SetTimeline(const Ref<Engine::Timeline> &aTimeline)
{
    // Must come before the tracks are cleared, as it gathers what they are bound to. Without a new
    // timeline, the bindings wait here for a later one.
    mBound = Bound();
    mTimeline = aTimeline;
    mTracks.clear();
    if (!aTimeline) return;
    for (const Timeline::Track &track : aTimeline->Tracks)
    {
        const auto own = mTracks.emplace_back(std::make_shared<Track>(Track{track}));
        // Copying a track copies only pointers to its clips, so each clip is copied too; otherwise
        // a change here would reach the asset. An empty pointer becomes a default clip.
        for (auto &clip : own->Clips) clip = std::make_shared<Timeline::Clip>(clip ? *clip : Timeline::Clip());
    }
    SetBound(mBound);
}

void Director::SetTracks(std::vector<std::shared_ptr<Track>> aTracks)
{
    // The other methods use tracks without a null check. Clips may be null, and are checked where
    // they are used.
    std::erase(aTracks, nullptr);
    mTracks = std::move(aTracks);
}

std::shared_ptr<Director::Track> Director::Find(const std::string &aTrack) const
{
    const auto track = std::ranges::find(mTracks, aTrack, [](const auto &aOwn) { return aOwn->Name; });
    return track == mTracks.end() ? nullptr : *track;
}

Director::Bindings Director::Bound() const
{
    Bindings bound = mBound;
    // Backwards, so that of several tracks with one name the first is written last and counts, as
    // in `Find`. Names that no track has keep their stored object.
    for (auto track = mTracks.rbegin(); track != mTracks.rend(); ++track) bound[(*track)->Name] = (*track)->Bound;
    return bound;
}

void Director::SetBound(Bindings aBound)
{
    mBound = std::move(aBound);
    // Tracks that the bindings don't name keep what they have.
    for (const auto &track : mTracks)
        if (const auto bound = mBound.find(track->Name); bound != mBound.end()) track->Bound = bound->second;
}

void Director::OnStart()
{
    if (PlaysAtStart && mState == EState::STOPPED) Play();
}

void Director::Play()
{
    // With a length of 5, it goes on from 2, but starts again from 0 at 5 or later. Endless wraps
    // just go on.
    if (!IsEndless(Wrap) && !(mTime < Length())) mTime = 0;
    mState = EState::PLAYING;
}

void Director::Pause()
{
    // A stopped director must not become paused: `Advance` leaves objects alone when stopped, but
    // goes on showing the same time when paused.
    if (mState == EState::PLAYING) mState = EState::PAUSED;
}

void Director::Stop()
{
    mState = EState::STOPPED;
    mTime = 0;
}

float Director::Length() const
{
    float length = 0;
    for (const auto &track : mTracks)
        for (const auto &clip : track->Clips)
            if (clip) length = std::max(length, clip->End());
    return length;
}

void Director::CallEvents(double aFrom, double aTo) const
{
    // Loops over copies, because an event may change the tracks or clips. The target is looked up
    // again for each clip, as an earlier event may have changed that as well.
    for (const auto &track : std::vector(mTracks))
        for (const auto &clip : std::vector(track->Clips))
            if (SceneObject *target = TargetOf(*track); target && clip)
                PlayAt(*clip, aTo).CallEvents(PlayAt(*clip, aFrom).Time, *target);
}

void Director::Advance(float aSeconds)
{
    if (mState == EState::STOPPED) return;
    // The old time is read here, so a jump made by `SetTime` between two calls sets off no events.
    const double length = Length(), before = mTime;
    if (mState == EState::PLAYING) mTime += aSeconds;
    if (mTime != before)
    {
        const double from = TimeAt(before, length, Wrap), to = TimeAt(mTime, length, Wrap);
        const double round = std::floor(mTime / length);
        // With a length of 4, a step from 3.5 to 4.5 enters round 1. A loop calls events from 3.5
        // to 4, then from 0 to 0.5. The other endless wrap turns round at 4 on entering an odd
        // round, and at 0 on entering an even one.
        if (IsEndless(Wrap) && round != std::floor(before / length)) // by way of its end
        {
            const bool isLoop = Wrap == EAnimationWrap::LOOP;
            const double turn = isLoop || std::fmod(round, 2.0) != 0 ? length : 0;
            CallEvents(from, turn);
            CallEvents(isLoop ? 0 : turn, to);
        }
        else CallEvents(from, to);
        if (!IsActive()) return; // one of them has switched it off
    }
    // An event may have called `Stop`, and then the objects are to be left alone.
    if (mState == EState::STOPPED) return;
    Sample();
    // Checked after `Sample`, so that the end is still shown. The time stays there, which makes
    // the next `Play` start over. With `HOLD` it keeps playing and showing its end.
    if (Wrap != EAnimationWrap::HOLD && !IsEndless(Wrap) && mTime >= Length()) mState = EState::STOPPED;
}

void Director::Sample()
{
    const double time = TimeAt(mTime, Length(), Wrap);
    std::vector<std::shared_ptr<AnimationPose>> poses;
    for (const auto &track : std::vector(mTracks))
    {
        SceneObject *target = TargetOf(*track);
        if (!target) continue;
        if (track->Kind == Timeline::EKind::ANIMATION)
        {
            // A pose is made when its target is first met, and kept for later samples. Poses whose
            // objects are gone are dropped only at this moment.
            if (!mPoses.contains(target))
            {
                std::erase_if(mPoses, [](const auto &aPose) { return !aPose.first; });
                mPoses[target] = std::make_shared<AnimationPose>(*target);
            }
            // Tracks with the same target add to the same pose in their order, which is what gives
            // the first its precedence.
            poses.push_back(mPoses[target]);
            AddTo(*poses.back(), *track, time);
            continue;
        }
        const auto isDuring = [&](const auto &aClip) // the last one also at the timeline's end
        { return aClip && time >= aClip->Start && (time < aClip->End() || aClip->End() >= Length()); };
        // Set at every sample, so changes made elsewhere don't last while this plays. A track
        // without clips keeps its object switched off.
        target->SetActive(std::ranges::any_of(track->Clips, isDuring));
    }
    for (const auto &pose : poses) pose->Write();
}
}
