/*
 * Keeps for each track the plays that are heard now, oldest first, and those that wait. Set, Add
 * and Stop change these lists; Advance moves their time on, brings in waiting plays and drops
 * covered ones. What happens meanwhile is gathered and told only when all tracks are done. AddTo
 * then lays the tracks into a pose from the lowest number to the highest. A play without an
 * animation stands for nothing: it fades others out or holds the place before a waiting one.
 */
#include "engine/skeleton/SkeletonTracks.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<SkeletonTracks>("Engine.SkeletonTracks")
        .Members<&SkeletonTracks::OnComplete, &SkeletonTracks::OnEvent, &SkeletonTracks::Set, &SkeletonTracks::Add,
                 &SkeletonTracks::Stop, &SkeletonTracks::Current, &SkeletonTracks::All>();

SkeletonTracks::Play SkeletonTracks::Make(int32_t aTrack, const std::string &aAnimation, bool aLoops) const
{
    static const std::vector<SkeletonRig::Animation> NONE;
    const std::vector<SkeletonRig::Animation> &all = mRig ? mRig->Animations : NONE;
    // With no animations at all, begin is also the end, so an empty name is warned about as well.
    const auto found =
        aAnimation.empty() ? all.begin() : std::ranges::find(all, aAnimation, &SkeletonRig::Animation::Name);
    if (found == all.end())
    {
        std::string names;
        for (const SkeletonRig::Animation &animation : all)
            names.append(names.empty() ? ", only " : ", ").append(animation.Name);
        Console::Warn((mFigure ? mFigure->ToText() : "a figure that has ended") +
                      (mRig ? " has no animation \"" : " has no skeleton to play \"") + aAnimation + '"' + names);
        return nullptr;
    }
    const auto play = std::make_shared<SkeletonPlay>();
    // The pointer leads into the rig's own list, so the rig is handed over with it.
    play->mAnimation = {mRig, &*found};
    play->Loops = aLoops;
    // On an idle track there is nothing to fade from, so the rig's mix isn't used.
    if (!IsIdle(aTrack)) play->Mix = mRig->Mix;
    return play;
}

SkeletonTracks::Play SkeletonTracks::Set(int32_t aTrack, const std::string &aAnimation, bool aLoops)
{
    const Play play = Make(aTrack, aAnimation, aLoops);
    // If the name is unknown, the track goes on as it was.
    if (play) Take(aTrack, play);
    return play;
}

SkeletonTracks::Play SkeletonTracks::Add(int32_t aTrack, const std::string &aAnimation, bool aLoops, float aDelay)
{
    const Play play = Make(aTrack, aAnimation, aLoops);
    if (!play) return nullptr;
    Track &track = mTracks[aTrack];
    if (track.Playing.empty()) track.Playing.push_back(std::make_shared<SkeletonPlay>()); // the next waits for it
    if (std::isfinite(aDelay)) play->mDelay = aDelay;
    // Advance compares the delay with the time of the play before it. If that one is already 3
    // seconds in, a delay of 2 must become 5. Those further back count from a play that hasn't
    // begun.
    if (aDelay > 0 && track.Next.empty()) play->mDelay += track.Playing.back()->mTime;
    track.Next.push_back(play);
    return play;
}

void SkeletonTracks::Stop(int32_t aTrack, float aSeconds)
{
    if (!Current(aTrack)) return;
    // Takes over like any other play, and as its weight grows, less is left for the ones before
    // it.
    const auto nothing = std::make_shared<SkeletonPlay>();
    if (aSeconds > 0) nothing->Mix = aSeconds;
    Take(aTrack, nothing);
}

void SkeletonTracks::Take(int32_t aTrack, const Play &aNext)
{
    Track &track = mTracks[aTrack];
    track.Next.clear();
    if (!track.Playing.empty())
    {
        SkeletonPlay &last = *track.Playing.back();
        // Advance skips what it has gathered from this play but not told yet.
        last.mIsOff = true;
        if (last.mIsNew && last.mAnimation) // nobody has seen it
        {
            // The unseen play is removed, so the new one must not fade more slowly than that would
            // have: mixes of 0 and 0.2 leave 0.
            aNext->Mix = std::min(aNext->Mix, last.Mix);
            track.Playing.pop_back();
        }
    }
    track.Playing.push_back(aNext);
}

bool SkeletonTracks::IsIdle(int32_t aTrack) const
{
    const auto found = mTracks.find(aTrack);
    if (found == mTracks.end() || found->second.Playing.empty()) return true;
    const SkeletonPlay &now = *found->second.Playing.back();
    // An empty play with a mix above 0 is still fading something out, so the track isn't idle yet.
    return found->second.Next.empty() && !now.mAnimation && now.Mix <= 0;
}

SkeletonTracks::Play SkeletonTracks::Current(int32_t aTrack) const
{
    const auto found = mTracks.find(aTrack);
    return found == mTracks.end() || found->second.Playing.empty() ? nullptr : found->second.Playing.back();
}

std::vector<SkeletonTracks::Play> SkeletonTracks::All() const
{
    std::vector<Play> all;
    for (const auto &[number, track] : mTracks)
        if (!track.Playing.empty()) all.push_back(track.Playing.back());
    return all;
}

void SkeletonTracks::Restart(std::shared_ptr<const SkeletonRig> aRig, const Object &aFigure)
{
    mFigure = &aFigure;
    for (const Play &play : All()) play->mIsOff = true;
    mTracks.clear();
    mRig = std::move(aRig);
}

// Clears only the listeners of the plays themselves; the OnComplete of the tracks stays.
void SkeletonTracks::ForgetEnds()
{
    for (auto &[number, track] : mTracks)
        for (const std::vector<Play> *plays : {&track.Playing, &track.Next})
            for (const Play &play : *plays) play->OnComplete = nullptr;
}

void SkeletonTracks::Advance(double aSeconds)
{
    constexpr double MOST = 1e6;
    const double seconds = aSeconds > 0 ? std::min(aSeconds, MOST) : 0; // also if it is NaN
    // Listeners may change the tracks, which would break the loop over them, so nothing is told
    // before it ends.
    Happenings happenings;
    for (auto &[number, track] : mTracks) Advance(track, seconds, happenings);
    std::erase_if(mTracks, [](const auto &aEntry) { return aEntry.second.Playing.empty(); });
    for (const Happening &happening : happenings)
        if (!happening.What->mIsOff) Tell(happening);
}

void SkeletonTracks::Advance(Track &aTrack, double aSeconds, Happenings &aHappenings)
{
    SkeletonPlay::Moments moments;
    const auto advance = [&](double aStep, bool aIsLast)
    {
        for (const Play &play : aTrack.Playing)
        {
            moments.clear();
            play->Advance(aStep, aIsLast, moments);
            // Plays that fade out move on, too, but what happens in them isn't passed on.
            if (play == aTrack.Playing.back())
                for (const int32_t moment : moments) aHappenings.push_back({play, moment});
        }
        aSeconds = std::max(aSeconds - aStep, 0.0);
    };
    while (!aTrack.Next.empty())
    {
        const SkeletonPlay &now = *aTrack.Playing.back();
        const Play next = aTrack.Next.front();
        // The time of the current play at which the next begins. A looping play of length 2 at
        // time 3 is in its second round, which ends at 4; a delay of -0.5 makes that 3.5. A delay
        // above 0 counts from the start instead.
        const double length = now.Length(), rounds = now.Loops && length > 0 ? std::ceil(now.mTime / length) : 1,
                     begin = next->mDelay > 0 ? next->mDelay : std::max(rounds, 1.0) * length + next->mDelay;
        if (now.mTime + aSeconds < begin) break;
        // Uses only the time up to the change; the rest goes to the next play. With 1.5 seconds to
        // go from 3 and a beginning at 4, it gets 0.5. If the beginning has passed, the step is 0.
        advance(begin > now.mTime ? begin - now.mTime : 0, true);
        aTrack.Next.erase(aTrack.Next.begin());
        aTrack.Playing.push_back(next);
    }
    advance(aSeconds, false);

    // What is wholly covered has gone.
    const auto covering = std::ranges::find_if(aTrack.Playing.rbegin(), aTrack.Playing.rend(),
                                               [](const Play &aPlay) { return aPlay->Weight() >= 1; });
    // Searches from the newest back; base() - 1 is the covering play itself, which stays.
    if (covering != aTrack.Playing.rend()) aTrack.Playing.erase(aTrack.Playing.begin(), covering.base() - 1);
    // An empty play must stay while others wait, because the loop above reads the last of Playing.
    if (aTrack.Playing.size() == 1 && !aTrack.Playing.front()->mAnimation && aTrack.Next.empty())
        aTrack.Playing.clear();
}

void SkeletonTracks::Tell(const Happening &aHappening) const
{
    const Play &play = aHappening.What;
    const auto guard = [&](const auto &aCall)
    { Guard([&] { return "the animation \"" + play->Name() + '"'; }, aCall); };
    if (aHappening.Event < 0)
    {
        // Listeners of this one play come before those of all tracks.
        play->OnComplete.Each(guard, play);
        OnComplete.Each(guard, play);
        return;
    }
    const SkeletonData::Event &event = play->mAnimation->Events[size_t(aHappening.Event)];
    OnEvent.Each(guard, event.Name, event.Argument, play);
}

void SkeletonTracks::AddTo(SkeletonPose &aPose) const
{
    std::vector<float> weights;
    for (const auto &[number, track] : mTracks)
    {
        if (track.Playing.empty()) continue;
        aPose.BeginMix();
        weights.assign(track.Playing.size(), 0);
        float left = 1; // by those that came later
        // From the newest back, each takes its part of what is left: a newest weight of 0.25 over
        // a full one gives 0.25 and 0.75.
        for (size_t i = weights.size(); i-- > 0; left *= 1 - track.Playing[i]->Weight())
        {
            weights[i] = left * track.Playing[i]->Weight();
            // The pose needs all shares announced before the first Add, hence two loops.
            if (const auto &animation = track.Playing[i]->mAnimation) aPose.Announce(*animation, weights[i]);
        }
        for (size_t i = 0; i < weights.size(); ++i)
        {
            SkeletonPlay &play = *track.Playing[i];
            if (play.mAnimation && weights[i] > 0)
                aPose.Add(*play.mAnimation, play.TimeShown(), weights[i], play.mTurns);
        }
        const SkeletonPlay &now = *track.Playing.back();
        // Only the current play sets pictures and order, however small its weight still is.
        if (now.mAnimation) aPose.Switch(*now.mAnimation, now.TimeShown());
    }
}
}
