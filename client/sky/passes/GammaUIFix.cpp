/*
 * Sends what is drawn between two passes to a separate picture, then lays that over the camera's
 * own target. The passes hold no pointer to each other's texture: they meet through the pool,
 * under the name in PICTURE. The second one also gives the texture back.
 */
#include "client/sky/passes/GammaUIFix.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/render/TargetPool.h"

using namespace Engine;

static const auto description = Describe<GammaUIFix, RenderFeature>("GammaUIFix").Members<&GammaUIFix::material>();

/// The name by which all passes and shaders know the picture.
static constexpr const char *PICTURE = "_UITexture";

class GammaUIFix::DrawUIIntoRTPass : public RenderPass
{
public:
    DrawUIIntoRTPass() : RenderPass(BEFORE_TRANSPARENT) {}

    // Leaves the picture set as the target, so that what is drawn after this pass lands there
    // until BlitPass changes the target.
    void Draw(Renderer &aRenderer, Camera &aCamera) override
    {
        const TargetForm form = aCamera.Form();
        RenderTexture *picture = TargetPool::Take({.Width = form.Width, .Height = form.Height}, PICTURE);
        ShaderValues::Global.Textures[PICTURE] = picture;
        aRenderer.SetTarget(picture);
        // Alpha 0 everywhere lets the world show through wherever nothing gets drawn.
        aRenderer.Clear(picture, {0, 0, 0, 0});
    }
};

class GammaUIFix::BlitPass : public RenderPass
{
public:
    explicit BlitPass(const Ref<Material> &aMaterial) : RenderPass(AFTER_TRANSPARENT), mMaterial(aMaterial) {}

    void Draw(Renderer &aRenderer, Camera & /*aCamera*/) override
    {
        // The target has to change before the fill, or the picture would be drawn onto itself.
        aRenderer.SetTarget(nullptr);
        aRenderer.Painter().Fill({.Material = mMaterial.Get(), .Picture = TargetPool::Find(PICTURE)});
        aRenderer.Painter().Flush();
    }
    void Clean(Renderer & /*aRenderer*/, Camera & /*aCamera*/) override { TargetPool::ReleaseNamed(PICTURE); }

private:
    const Ref<Material> mMaterial;
};

void GammaUIFix::AddRenderPasses(Camera & /*aCamera*/, RenderPasses &aPasses)
{
    aPasses.push_back(std::make_shared<DrawUIIntoRTPass>());
    aPasses.push_back(std::make_shared<BlitPass>(material));
}
