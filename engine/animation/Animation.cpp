/*
 * Plays clips by name, each through a `State` that holds its time, weight and layer. `Find` makes
 * states when they are first asked for; `Play`, `CrossFade` and `Stop` only change them. `Advance`
 * then moves the time of those that play, has `Sample` write their common pose, and ends those
 * that are over. States are never removed from `mStates`, so one that a caller holds remains the
 * one in use.
 */
#include "engine/animation/Animation.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto states = Describe<Animation::State>("Engine.Animation.State")
                               .Members<&Animation::State::Name, &Animation::State::Layer>()
                               .Property<&Animation::State::Length>()
                               .Property<&Animation::State::NormalizedTime, &Animation::State::SetNormalizedTime>()
                               .Property<&Animation::State::Speed, &Animation::State::SetSpeed>()
                               .Property<&Animation::State::Time, &Animation::State::SetTime>();
static const auto description =
    Describe<Animation, AnimationPlayer>("Engine.Animation")
        .Members<&Animation::Clips, &Animation::PlaysAtStart, &Animation::Play, &Animation::CrossFade, &Animation::Stop,
                 &Animation::IsPlaying, &Animation::Sample, &Animation::Find, &Animation::AddClip>()
        .Property<&Animation::Wrap, &Animation::SetWrap>()
        .Derived<&Animation::Current>()
        .Derived<&Animation::States>()
        .Defaults<&Animation::Play>({"", false})
        .Defaults<&Animation::CrossFade>({0.3})
        .Defaults<&Animation::Stop>({""})
        .Defaults<&Animation::IsPlaying>({""})
        .Defaults<&Animation::AddClip>({""});

void Animation::OnStart()
{
    // Something may have been started before this, and that is not replaced by the default clip.
    if (PlaysAtStart && !IsPlaying("")) Play("");
}

void Animation::SetWrap(EAnimationWrap aWrap)
{
    mWrap = aWrap;
    // States that exist take the new wrap at once; later ones get it in `Enter`.
    for (const auto &state : mStates) state->Play.Wrap = aWrap;
}

void Animation::AddClip(AnimationClip *aClip, const std::string &aName)
{
    if (!aClip) return;
    // Under another name, the clip becomes a state only and does not go into `Clips`. Under its
    // own, it takes the place of a clip of that name there, and the state follows at the next
    // `Find`.
    if (!aName.empty() && aName != aClip->Name())
    {
        Enter(aName, *aClip);
        return;
    }
    const auto same = FindClip(aClip->Name());
    if (same == Clips.end()) Clips.push_back(aClip);
    else *same = aClip;
}

std::vector<Ref<AnimationClip>>::iterator Animation::FindClip(const std::string &aName)
{
    return std::ranges::find_if(Clips, [&](const auto &aClip) { return aClip && aClip->Name() == aName; });
}

std::shared_ptr<Animation::State> Animation::Enter(const std::string &aName, AnimationClip &aClip)
{
    // A known state gets the new clip but keeps its layer, speed, time and whether it plays.
    auto state = std::ranges::find(mStates, aName, [](const auto &aState) { return aState->Name; });
    if (state == mStates.end())
        state = mStates.insert(state, std::make_shared<State>(State{.Name = aName, .Play = {.Wrap = mWrap}}));
    (*state)->Play.Clip = &aClip;
    return *state;
}

std::shared_ptr<Animation::State> Animation::Find(const std::string &aName)
{
    if (aName.empty())
    {
        if (Clips.empty() || !Clips.front()) return nullptr;
        // A first clip without a name goes on to the search below with "", as calling `Find` again
        // would never end.
        if (!Clips.front()->Name().empty()) return Find(Clips.front()->Name());
    }
    // A state whose clip has a different name came from `AddClip` and is returned as it is.
    // Otherwise `Clips` decides: if the clip is no longer there, the result is null even though
    // the state exists.
    const auto known = std::ranges::find(mStates, aName, [](const auto &aState) { return aState->Name; });
    const AnimationClip *played = known == mStates.end() ? nullptr : (*known)->Play.Clip.Get();
    if (played && played->Name() != aName) return *known; // it was given that name here
    const auto clip = FindClip(aName);                    // it may be another one by now
    return clip == Clips.end() ? nullptr : Enter(aName, **clip);
}

std::vector<std::shared_ptr<Animation::State>> Animation::States()
{
    // `Find` is called for what it does on the way: it makes the states of clips that nobody has
    // asked for yet.
    for (const Ref<AnimationClip> &clip : std::vector(Clips))
        if (clip) Find(clip->Name());
    std::vector<std::shared_ptr<State>> all = mStates;
    std::erase_if(all, [](const auto &aState) { return !aState->Play.Clip; });
    return all;
}

std::shared_ptr<Animation::State> Animation::Current() const
{
    const auto playing = Playing();
    // A negative `Fade` means on its way out. `Playing` has the highest layers first, so the first
    // match is the one that is seen.
    const auto seen = std::ranges::find_if(playing, [](const auto &aState) { return aState->Play.Fade >= 0; });
    return seen == playing.end() ? nullptr : *seen;
}

bool Animation::Play(const std::string &aName, bool aBeside)
{
    const std::shared_ptr<State> state = Find(aName);
    if (!state) return false;
    // This also stops the state itself, which is set to play again below. Other layers go on:
    // playing a clip on layer 0 leaves one on layer 1 running.
    for (const auto &other : mStates)
        if (other->Layer == state->Layer && !aBeside) other->IsPlaying = false;
    state->Play.Begin();
    state->IsPlaying = true;
    return true;
}

bool Animation::CrossFade(const std::string &aName, float aSeconds)
{
    const std::shared_ptr<State> state = Find(aName);
    // Written this way round, the test also sends a time that is no number to `Play`.
    if (!state || !(aSeconds > 0)) return Play(aName);
    bool isAlone = true;
    for (const auto &other : mStates)
        if (other != state && other->IsPlaying && other->Layer == state->Layer)
        {
            other->Play.FadeOut(aSeconds);
            isAlone = false;
        }
    // One that plays already is not begun again: it goes on from its time and weight.
    if (!state->IsPlaying)
    {
        state->Play.Begin();
        // Starts from nothing only if there is another clip on the layer to take over from; alone,
        // it keeps the weight that `Begin` left.
        if (!isAlone) state->Play.Weight = 0;
    }
    state->Play.FadeIn(aSeconds); // it may have been on its way out
    state->IsPlaying = true;
    return true;
}

void Animation::Stop(const std::string &aName)
{
    for (const auto &state : mStates)
        if (aName.empty() || state->Name == aName) state->IsPlaying = false;
}

bool Animation::IsPlaying(const std::string &aName) const
{
    return std::ranges::any_of(mStates, [&](const auto &aState)
                               { return aState->IsPlaying && (aName.empty() || aState->Name == aName); });
}

std::vector<std::shared_ptr<Animation::State>> Animation::Playing() const
{
    std::vector<std::shared_ptr<State>> playing;
    std::ranges::copy_if(mStates, std::back_inserter(playing), [](const auto &aState) { return aState->IsPlaying; });
    // Being stable, the sort leaves states of the same layer in the order in which they were made.
    std::ranges::stable_sort(playing, std::greater(), [](const auto &aState) { return aState->Layer; });
    return playing;
}

void Animation::Sample()
{
    // All states are added before the pose is written once, highest layers first, as these count
    // first.
    for (const auto &state : Playing()) state->Play.AddTo(Pose());
    Pose().Write();
}

void Animation::Advance(float aSeconds)
{
    // `Playing` returns a list of its own, so an event may start clips, and so add to `mStates`,
    // without disturbing this loop. A clip started that way is shown below, but its time first
    // moves in the next call.
    for (const auto &state : Playing())
        if (state->IsPlaying) state->Play.Advance(aSeconds, Owner()); // the others' events may have stopped it
    if (!IsActive()) return;                                          // or switched all off
    Sample();
    for (const auto &state : mStates)
        if (state->Play.IsOver()) state->IsPlaying = false; // its last pose has been shown
}
}
