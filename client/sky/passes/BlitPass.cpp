/*
 * Takes a pooled texture, scaled from the camera's form, copies the picture into it and publishes
 * it under the name from the settings. Draw and Clean belong together: mRT holds the texture
 * between them, until Clean hands it back to the pool.
 */
#include "client/sky/passes/BlitPass.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/render/TargetPool.h"

using namespace Engine;

static const auto description =
    Describe<Setting>("Setting")
        .Members<&Setting::textureName, &Setting::shaderTagIdList, &Setting::sampleDown, &Setting::filterMode>();

void BlitPass::Draw(Renderer &aRenderer, Camera &aCamera)
{
    TargetForm form = aCamera.Form();
    // A width of 1080 at 0.5 gives 540. Fractions are cut off, and tiny results become 1, so that
    // no side is 0.
    const auto size = [&](int32_t aPixels) { return std::max(int32_t(float(aPixels) * mSetting.sampleDown), 1); };
    mRT = TargetPool::Take({.Width = size(form.Width),
                            .Height = size(form.Height),
                            .Format = form.Format,
                            .HasDepth = false,
                            .IsSmooth = mSetting.filterMode != FilterMode::Point},
                           mSetting.textureName);
    aRenderer.SetTarget(nullptr); // ends what is still being drawn on another target
    aRenderer.CopyTo(*mRT);
    ShaderValues::Global.Textures[mSetting.textureName] = mRT;
}

void BlitPass::Clean(Renderer & /*aRenderer*/, Camera & /*aCamera*/) { TargetPool::Release(mRT.Get()); }
