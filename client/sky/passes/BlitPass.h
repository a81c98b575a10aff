#pragma once

#include "client/sky/passes/FilterMode.h"
#include "engine/render/RenderPass.h"
#include "engine/render/RenderTexture.h"

struct Setting
{
    /// The name by which shaders know the copy.
    std::string textureName = "_ScreenGrabTexture";
    std::vector<std::string> shaderTagIdList{"ForwardPass", "DefaultUnlit"}; // for artists' notes: nothing goes by them
    /// The copy's size, as a part of the camera's picture.
    float sampleDown = 0.5f;
    FilterMode filterMode = FilterMode::Point;
};

/// Copies what a camera has drawn for shaders that show it again.
class BlitPass : public Engine::RenderPass
{
public:
    explicit BlitPass(const Setting &aSetting) : RenderPass(AFTER_TRANSPARENT), mSetting(aSetting) {}

    void Draw(Engine::Renderer &aRenderer, Engine::Camera &aCamera) override;
    void Clean(Engine::Renderer &aRenderer, Engine::Camera &aCamera) override;

private:
    const Setting mSetting;
    Engine::Ref<Engine::RenderTexture> mRT;
};
