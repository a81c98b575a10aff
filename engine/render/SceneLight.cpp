/*
 * Keeps a list of the scene settings that are switched on and answers which of them counts.
 * Enabling a component appends it and disabling takes it out, so the end of the list is the one
 * switched on last, and both lookups begin there. `Values` only reads, whereas `Current` may put a
 * new object into the scene.
 */
#include "engine/render/SceneLight.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

#include <ranges>

namespace Engine
{
static const auto ambients = Describe<SceneLight::EAmbient>("Engine.SceneLight.EAmbient")
                                 .Members<SceneLight::EAmbient::THREE, SceneLight::EAmbient::FLAT>();
static const auto fogs = Describe<SceneLight::EFog>("Engine.SceneLight.EFog")
                             .Members<SceneLight::EFog::LINEAR, SceneLight::EFog::EXPONENTIAL>();
static const auto lightmap = Describe<Lightmap>("Engine.Lightmap").Constructor<>().Members<&Lightmap::Color>();
static const auto description =
    Describe<SceneLight, Component>("Engine.SceneLight")
        .Members<&SceneLight::Current, &SceneLight::Ambient, &SceneLight::Sky, &SceneLight::Sides, &SceneLight::Ground,
                 &SceneLight::HasFog, &SceneLight::Fog, &SceneLight::FogColor, &SceneLight::FogStart,
                 &SceneLight::FogEnd, &SceneLight::FogDensity, &SceneLight::Skybox, &SceneLight::Lightmaps>();

static std::vector<SceneLight *> active;

bool SceneLightValues::HasUsualAmbient() const
{
    static const SceneLightValues usual;
    // The mode counts as well as the colours: FLAT with untouched colours is no longer usual.
    return Ambient == usual.Ambient && Sky == usual.Sky && Sides == usual.Sides && Ground == usual.Ground;
}

SceneLight *SceneLight::Current()
{
    for (SceneLight *light : std::views::reverse(active))
        if (light->Owner().IsActiveInScene()) return light; // others are just being switched off
    // If the list holds only settings whose owners are inactive, the last of them still counts,
    // and none is made beside it.
    return active.empty() ? SceneObject::Make("SceneLight")->Add<SceneLight>() : active.back();
}

const SceneLightValues &SceneLight::Values()
{
    static const SceneLightValues usual;
    // With settings in the list this refers to the component itself, so the reference holds no
    // longer than that component lives.
    return active.empty() ? usual : *active.back();
}

void SceneLight::OnEnable() { active.push_back(this); }

void SceneLight::OnDisable() { std::erase(active, this); }
}
