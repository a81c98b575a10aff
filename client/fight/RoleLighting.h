#pragma once

#include "client/sky/values/CharacterLight.h"

#include "engine/scene/SceneObject.h"

namespace FightDemo
{
/// Lights the fighters, from where its object looks.
class RoleLighting : public Engine::Component, public CharacterLight
{
public:
    /// The component that was created last.
    static inline Engine::Ref<RoleLighting> Ins;

    void UpdateMaterialUniforms() const;

    void OnCreate() override { Ins = this; }
    void OnStart() override;
};
}
