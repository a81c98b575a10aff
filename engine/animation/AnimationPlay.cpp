#include "engine/animation/AnimationPlay.h"

#include "engine/scene/WarnOnce.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
void AnimationPlay::Begin()
{
    Time = Speed < 0 && Clip ? Clip->Length() : 0;
    Weight = 1;
    Fade = 0;
}

void AnimationPlay::FadeIn(float aSeconds) { Fade = (1 - Weight) / aSeconds; }
void AnimationPlay::FadeOut(float aSeconds) { Fade = -std::max(Weight, 0.001f) / aSeconds; }

void AnimationPlay::Advance(float aSeconds, SceneObject &aObject)
{
    Weight = std::clamp(Weight + Fade * std::abs(aSeconds), 0.0f, 1.0f);
    const double before = Time;
    Time += double(aSeconds) * Speed;
    CallEvents(before, aObject);
}

void AnimationPlay::CallEvents(double aFrom, SceneObject &aObject) const
{
    if (!Clip || Clip->Events.empty() || Time == aFrom) return;
    // As if it always ran forward: backwards, all times change their signs.
    const double sign = Time > aFrom ? 1 : -1, from = sign * aFrom, to = sign * Time;
    const double length = Clip->Length(), begin = sign > 0 ? 0 : length;
    const bool isPingPong = Wrapping() == EAnimationWrap::PING_PONG;
    const double round = isPingPong ? length * 2 : Wrapping() == EAnimationWrap::LOOP ? length : 0;

    struct Call
    {
        double Moment, Time; // where one round ends and the next begins, the end comes first
        AnimationClip::Event Event;
    };
    std::vector<Call> calls; // copies, since they may end the clip
    for (const AnimationClip::Event &event : Clip->Events)
    {
        const auto add = [&](double aTime)
        {
            double moment = sign * aTime;
            if (round > 0) moment += std::floor((to - moment) / round) * round;
            // The moment at which it stood has had its calls, unless it is only beginning.
            const bool isFirst = aFrom == begin && aTime == begin;
            if ((moment > from || isFirst) && moment <= to) calls.push_back({moment, -sign * aTime, event});
        };
        add(event.Time);
        if (isPingPong && event.Time > 0 && event.Time < length) add(round - event.Time); // on the way back
    }
    std::ranges::stable_sort(calls, {}, [](const Call &aCall) { return std::pair(aCall.Moment, aCall.Time); });
    for (const auto &[moment, time, event] : calls)
    {
        const auto isKnown = [&](const Component *aOne) { return aOne->Type().Find(event.Method); };
        if (aObject.Send(event.Method, event.Argument) || event.Method.empty() || aObject.IsEnding()) continue;
        if (std::ranges::none_of(aObject.Components(), isKnown)) // not even by one that is switched off
            WarnOnce(aObject, "no component has the method \"" + event.Method + "\" that an animation calls");
    }
}

void AnimationPlay::AddTo(AnimationPose &aPose) const
{
    if (const AnimationClip *clip = Clip.Get())
        aPose.Add(*clip, float(TimeAt(Time, clip->Length(), Wrapping())), Weight);
}

bool AnimationPlay::IsAtEnd() const { return Speed < 0 ? Time <= 0 : !Clip || Time >= Clip->Length(); }

bool AnimationPlay::IsOver() const
{
    if (!Clip) return true;
    if (Fade < 0) return Weight <= 0;
    return Wrapping() != EAnimationWrap::HOLD && !IsEndless(Wrapping()) && IsAtEnd();
}
}
