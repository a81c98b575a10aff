#pragma once

#include "engine/animation/AnimationPlay.h"

#include <memory>

namespace Engine
{
/// The base of components that play clips on their object and below.
class AnimationPlayer : public Component
{
public:
    /// So much time goes by now, as it does by itself in every frame; 0 shows the pose as it is.
    virtual void Advance(float aSeconds) = 0;
    /// Goes on by real time, whatever the speed of the game.
    bool IgnoresTimeScale = false;

    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Whether it comes after those that don't, so that its poses are seen.
    virtual bool IsLast() const { return false; }
    AnimationPose &Pose();

private:
    std::unique_ptr<AnimationPose> mPose;
};
}
