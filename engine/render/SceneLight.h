#pragma once

#include "engine/render/Material.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// Light that was worked out beforehand.
struct Lightmap
{
    /// White shows things as they are.
    Ref<Texture> Color;
};

/// What light there is without lamps, and what the air does to it.
struct SceneLightValues
{
    enum class EAmbient : int32_t
    {
        THREE, // from above, from the sides and from below
        FLAT,  // from everywhere as from above
    };
    enum class EFog : int32_t
    {
        LINEAR,      // from `FogStart` to `FogEnd`
        EXPONENTIAL, // ever thicker, as `FogDensity` says
    };

    EAmbient Ambient = EAmbient::THREE;
    /// As long as nobody changes these colours, what is on no `Light`'s layers, and has no lightmap, is lit from where
    /// the camera is.
    Color Sky{0.62f, 0.68f, 0.78f}, Sides{0.52f, 0.53f, 0.56f}, Ground{0.38f, 0.35f, 0.33f};

    bool HasFog = false;
    EFog Fog = EFog::LINEAR;
    Color FogColor{0.75f, 0.8f, 0.85f};
    float FogStart = 20, FogEnd = 200;
    float FogDensity = 0.01f;

    /// Drawn behind all else by cameras that have a background. There, `place` is the way in which one looks.
    Ref<Material> Skybox;

    /// Renderers name theirs by its place in the list, from 0.
    std::vector<std::shared_ptr<Lightmap>> Lightmaps;

    bool HasUsualAmbient() const;
};

/// The settings of a scene. Of several, the one that was switched on last counts.
class SceneLight : public Component, public SceneLightValues
{
public:
    /// Makes one in the active scene if there is none.
    static SceneLight *Current();
    static const SceneLightValues &Values();

    void OnEnable() override;
    void OnDisable() override;
};
}
