#include "engine/animation/AnimationPlay.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
bool AnimationPlay::Advance(float aSeconds, SceneObject &aObject)
{
    Weight = std::clamp(Weight + Fade * aSeconds, 0.0f, 1.0f);
    const Ref<AnimationClip> clip = Clip;
    if (!clip) return false;
    const float before = Time;
    Time += aSeconds * Speed;
    const float length = clip->Length();
    const bool isOver = clip->Wrap == EAnimationWrap::ONCE && (Speed >= 0 ? Time >= length : Time <= 0);
    CallEvents(before, Time, aObject);
    return !isOver && (Fade >= 0 || Weight > 0);
}

void AnimationPlay::CallEvents(float aFrom, float aTo, SceneObject &aObject) const
{
    if (Clip->Events.empty() || aFrom == aTo) return;
    const std::vector<AnimationClip::Event> events = Clip->Events; // they may end the clip
    const float length = Clip->Length();
    const bool isLooping = Clip->Wrap == EAnimationWrap::LOOP && length > 0;
    // Each round of a loop has them again. From the first moment on, the very beginning counts too.
    const auto hasPassed = [&](float aTime)
    {
        const float low = std::min(aFrom, aTo), high = std::max(aFrom, aTo);
        if (isLooping) aTime += std::floor((high - aTime) / length) * length;
        return (aTime > low || (aTime == low && low == 0)) && aTime <= high;
    };
    for (const AnimationClip::Event &event : events)
        if (hasPassed(event.Time)) aObject.Send(event.Method, event.Argument);
}

void AnimationPlay::AddTo(AnimationPose &aPose) const
{
    if (const AnimationClip *clip = Clip.Get()) aPose.Add(*clip, clip->TimeAt(Time), Weight);
}
}
