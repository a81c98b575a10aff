#pragma once

#include "client/world/battle/SeaEffect.h"
#include "engine/animation/Animator.h"

/// Where missiles fall into the sea of a staged battle: each animator below its object is a splash, which drifts past
/// as long as it is there.
class MissileWaterEffect : public SeaEffect
{
public:
    /// Units a second, against the splash's own z axis.
    float moveSpeed = 5;
    std::vector<Engine::Ref<Engine::Animator>> animators;

    void Move();
    /// Takes all splashes away.
    void Clear() override;
    int32_t Count() const override { return int32_t(animators.size()); }

    void OnCreate() override;
    void OnUpdate() override;

protected:
    Engine::Transform *Find(int32_t aEffect) const override;
    void Show(int32_t aEffect) override;
    void Hide(int32_t aEffect) override;

private:
    /// Seconds since the battle ended, or since the last splashes went.
    float delayClearTime = 0;
};
