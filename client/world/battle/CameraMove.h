#pragma once

#include "client/world/battle/BattlePart.h"
#include "engine/animation/Animation.h"

/// Lets a camera rise when the enemy's fleet comes into view, and come down after the fight, by the clips "CameraUp"
/// and "CameraDown" of its object.
class CameraMove : public BattlePart
{
public:
    /// Another thing that moves along, by its clips "GetFaraway" and "GetClose".
    Engine::Ref<Engine::Animation> seaEffectAnim;
    /// The object's own unless told otherwise.
    Engine::Ref<Engine::Animation> animation;

    void OnCreate() override;
    void OnStart() override;

private:
    void Rise();
    void ComeDown();
};
