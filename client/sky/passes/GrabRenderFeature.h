#pragma once

#include "client/sky/passes/BlitPass.h"
#include "engine/render/RenderFeature.h"

/// Gives shaders a smaller copy of what the camera has drawn, such as for hot air, lenses or glass:
///
///   { "type": "GrabRenderFeature", "settings": { "sampleDown": 0.25, "filterMode": "Bilinear" } }
class GrabRenderFeature : public Engine::RenderFeature
{
public:
    Setting settings;

    void Create() override { mBlitPass = std::make_shared<BlitPass>(settings); }
    void AddRenderPasses(Engine::Camera &aCamera, Engine::RenderPasses &aPasses) override;

private:
    std::shared_ptr<BlitPass> mBlitPass;
};
