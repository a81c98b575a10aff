#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

/// A soft round shadow: a flat mesh on the ground that goes along with the figure above it, and fades while that jumps.
class ShadowLit : public Engine::Component
{
public:
    /// It stays under the chest. The foot tells how high the figure is.
    Engine::Ref<Engine::Transform> TransChest, TransZero, TransFoot;
    /// From there: so that it can lie on the ground, 0.1 above height 0 otherwise.
    Engine::Vector3 SlotOffsetFromZero{};
    /// Otherwise it switches its object off.
    bool Use = false;
    /// How much larger it becomes when it is created, if it is above 1. Then it is 1, for copies are as large.
    float Scale = 1;
    /// How much of it fades with each unit of height.
    float scaleFator = 1;
    /// Of the foot, as it is seen.
    float lastHeight = 0;

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    void SetAlpha(float aAlpha);

    Engine::Ref<Engine::Transform> mRoot; // the figure
    Engine::Ref<Engine::MeshRenderer> mRenderer;
};
