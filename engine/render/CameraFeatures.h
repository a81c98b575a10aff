#pragma once

#include "engine/render/RenderFeature.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// Beside a camera, names the features that add their passes to what it draws:
///
///   { "type": "Engine.CameraFeatures", "Features": ["Assets/GameResources/Passes/grab.asset"] }
class CameraFeatures : public Component
{
public:
    std::vector<Ref<RenderFeature>> Features;

    void OnEnable() override;
    void OnDisable() override;

private:
    void AddPasses(Camera &aCamera, RenderPasses &aPasses) const;
};
}
