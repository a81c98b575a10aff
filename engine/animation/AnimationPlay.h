#pragma once

#include "engine/animation/AnimationPose.h"

namespace Engine
{
/// A clip on its way through time.
struct AnimationPlay
{
    Ref<AnimationClip> Clip;
    /// Seconds since its beginning, all rounds included.
    float Time = 0;
    float Speed = 1;
    /// How much it counts beside others, and how fast that changes in a second.
    float Weight = 1, Fade = 0;

    /// Goes on by that time, and calls the methods that the clip names for it. False once it is over.
    bool Advance(float aSeconds, SceneObject &aObject);
    void AddTo(AnimationPose &aPose) const;

private:
    void CallEvents(float aFrom, float aTo, SceneObject &aObject) const;
};
}
