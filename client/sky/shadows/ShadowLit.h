#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

/// A soft round shadow: a flat mesh on the ground that goes along with the figure above it, and fades while that jumps.
class ShadowLit : public Engine::Component
{
public:
    /// The shadow stays under the chest. The foot tells how high the figure is.
    Engine::Ref<Engine::Transform> TransChest, TransZero, TransFoot;
    /// The shadow's place relative to the chest's, 0.1 above height 0.
    Engine::Vector3 SlotOffsetFromZero{};
    /// Whether there is to be a shadow. If not, the component switches its object off.
    bool Use = false;
    /// How much larger the shadow becomes when it is created, if this is above 1. After that, this is 1: copies are as
    /// large already.
    float Scale = 1;
    /// How much of the shadow fades with each unit of height.
    float scaleFator = 1;
    /// The foot's height for which the shadow was last faded.
    float lastHeight = 0;

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    void SetAlpha(float aAlpha);

    Engine::Ref<Engine::Transform> mRoot; // the figure
    Engine::Ref<Engine::MeshRenderer> mRenderer;
};
