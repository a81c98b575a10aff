#include "engine/animation/Animation.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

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
    Describe<Animation, Component>("Engine.Animation")
        .Members<&Animation::Clips, &Animation::PlaysAtStart, &Animation::Play, &Animation::CrossFade, &Animation::Stop,
                 &Animation::IsPlaying, &Animation::Sample, &Animation::Find, &Animation::AddClip>()
        .Defaults<&Animation::Play>({""})
        .Defaults<&Animation::CrossFade>({0.3})
        .Defaults<&Animation::Stop>({""})
        .Defaults<&Animation::IsPlaying>({""})
        .Defaults<&Animation::AddClip>({""});

namespace
{
std::vector<Ref<Animation>> active;
const bool registered = (Frame::On(EPhase::ANIMATION, &Animation::AdvanceAll), true);
}

void Animation::AdvanceAll()
{
    for (const Ref<Animation> &animation : std::vector(active))
        if (animation && animation->IsActive()) animation->Advance(Time::Delta());
}

void Animation::OnEnable() { active.push_back(this); }
void Animation::OnDisable() { std::erase(active, Ref(this)); }

void Animation::OnStart()
{
    if (PlaysAtStart && !IsPlaying("")) Play("");
}

void Animation::AddClip(AnimationClip *aClip, const std::string &aName)
{
    if (!aClip) return;
    const std::string name = aName.empty() ? aClip->Name() : aName;
    std::erase_if(mStates, [&](const auto &aState) { return aState->Name == name; });
    mStates.push_back(std::make_shared<State>(State{.Name = name, .Play = {.Clip = aClip}}));
}

std::shared_ptr<Animation::State> Animation::Find(const std::string &aName)
{
    if (aName.empty()) return Clips.empty() || !Clips.front() ? nullptr : Find(Clips.front()->Name());
    const auto find = [&]
    { return std::ranges::find(mStates, aName, [](const auto &aState) { return aState->Name; }); };
    if (const auto known = find(); known != mStates.end() && (*known)->Play.Clip) return *known;
    for (const Ref<AnimationClip> &clip : Clips)
        if (clip && clip->Name() == aName)
        {
            AddClip(clip.Get(), aName);
            return mStates.back();
        }
    return nullptr;
}

bool Animation::Play(const std::string &aName)
{
    const std::shared_ptr<State> state = Find(aName);
    if (!state) return false;
    for (const auto &other : mStates)
        if (other->Layer == state->Layer) other->IsPlaying = false;
    state->Play.Begin();
    state->IsPlaying = true;
    return true;
}

bool Animation::CrossFade(const std::string &aName, float aSeconds)
{
    const std::shared_ptr<State> state = Find(aName);
    if (!state || aSeconds <= 0) return Play(aName);
    bool isAlone = true;
    for (const auto &other : mStates)
        if (other != state && other->IsPlaying && other->Layer == state->Layer)
        {
            other->Play.FadeOut(aSeconds);
            isAlone = false;
        }
    if (!state->IsPlaying)
    {
        state->Play.Begin();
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
    std::ranges::stable_sort(playing, std::greater(), [](const auto &aState) { return aState->Layer; });
    return playing;
}

void Animation::Sample()
{
    if (!mPose) mPose = std::make_unique<AnimationPose>(Owner());
    for (const auto &state : Playing()) state->Play.AddTo(*mPose);
    mPose->Write();
}

void Animation::Advance(float aSeconds)
{
    for (const auto &state : Playing())
        if (state->IsPlaying) state->Play.Advance(aSeconds, Owner()); // the others' events may have stopped it
    if (!IsActive()) return;                                          // or switched all off
    Sample();
    for (const auto &state : mStates)
        if (state->Play.IsOver()) state->IsPlaying = false; // its last pose has been shown
}
}
