#pragma once

#include "client/sky/values/CharacterLight.h"

#include "engine/scene/SceneObject.h"

/// Lights the characters of a scene. Where `uNimbLighting` does so by the hour, only the colour of their shadows is
/// from here.
class RoleLighting : public Engine::Component, public CharacterLight
{
public:
    /// The component that was created last.
    static inline Engine::Ref<RoleLighting> Ins;

    Engine::Ref<Engine::Transform> lightTrans;
    Engine::Transform *LightTrans() const { return lightTrans.Get(); }

    void UpdateMaterialUniforms() const { TellShaders(); }

    void OnCreate() override;
    void OnStart() override;
};
