#pragma once

#include "engine/animation/AnimationPose.h"

namespace Engine
{
/// A clip on its way through time.
struct AnimationPlay
{
    Ref<AnimationClip> Clip{};
    /// Seconds since its beginning, all rounds included: a double, since clips may run for days.
    double Time = 0;
    float Speed = 1;
    EAnimationWrap Wrap = EAnimationWrap::OWN;
    /// How much it counts beside others, and how fast that changes in a second.
    float Weight = 1, Fade = 0;

    /// Goes to where it begins, which is the clip's end if it runs backwards.
    void Begin();
    // Evenly from the weight that it has, so that those of all that fade at once stay 1 together.
    void FadeIn(float aSeconds);
    void FadeOut(float aSeconds);
    /// Goes on by that time, and calls the methods that the clip names for it: they may change this very play.
    void Advance(float aSeconds, SceneObject &aObject);
    /// Calls what the clip names for the time from then until now.
    void CallEvents(double aFrom, SceneObject &aObject) const;
    void AddTo(AnimationPose &aPose) const;

    /// Of the clip's first round at least, in the direction in which it runs.
    bool IsAtEnd() const;
    /// Nothing more will come of it. One that fades out holds its end until it has.
    bool IsOver() const;

private:
    EAnimationWrap Wrapping() const { return Clip && Wrap == EAnimationWrap::OWN ? Clip->Wrap : Wrap; }
};
}
