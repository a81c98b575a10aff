// What templates say about the renderers below them.
#pragma once

#include "engine/render/MeshRenderer.h"

/// Keeps a mesh at its place among what is drawn, whatever else changes that.
class MeshRenderSettingOrder : public Engine::Component
{
public:
    /// The one on its object, if the template names none.
    Engine::Ref<Engine::MeshRenderer> meshRender;
    int32_t sortingorder = 0;

    void OnStart() override;
    void OnUpdate() override;
};

/// Tries out baked light: two pictures in place of all that the scene has.
class TestLightIndex : public Engine::Component
{
public:
    Engine::Ref<Engine::Texture> firstLightmap, secondLightmap;
    int32_t lightmapDataCount = 2;

    void OnStart() override;
};

/// What an effect consists of, for whoever changes its look.
class EffectInterface : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Drawable>> Renderers;
    std::vector<Engine::Ref<Engine::Material>> Materials;
};

/// What a character consists of, and where on it things are held, worn or shown.
class ModelInterface : public Engine::Component
{
public:
    Engine::Ref<Engine::Transform> body_opaque, body_transparent, weapon_opaque, weapon_transparent;
    Engine::Ref<Engine::Transform> slot_chest, slot_lhand, slot_rhand, slot_top, slot_zero, slot_outer_head;
    std::vector<Engine::Ref<Engine::Drawable>> Renderers;
    std::vector<Engine::Ref<Engine::Material>> Materials;
};
