#pragma once

#include "engine/assets/Kept.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"

/// Has a camera draw on a texture which the sea's material then knows as "_ShadowTex": what lies on the water, as seen
/// from above or below.
class CameraProjSea : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::Material> seaMat;
    Engine::Kept<Engine::RenderTexture> rt; // made when it starts; copies of the component draw on the same

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
};
