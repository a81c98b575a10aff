#pragma once

#include "engine/animation/AnimationPose.h"
#include "engine/scene/Transform.h"

/// Plays a clip about the place and rotation that its object was made with: one clip serves many objects.
class OffsetAnimationPlayer : public Engine::Component
{
public:
    Engine::Ref<Engine::AnimationClip> animationClip;

    void OnCreate() override;
    void OnEnable() override;
    void OnLateUpdate() override;

private:
    Engine::Vector3 mPlace{};
    Engine::Quaternion mRotation{1, 0, 0, 0};
    double mStart = 0; // game time
    /// A clip, and where in it, in seconds.
    std::pair<Engine::Ref<Engine::AnimationClip>, double> mShown;
    std::optional<Engine::AnimationPose> mPose;
};
