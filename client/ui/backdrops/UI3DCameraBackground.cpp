/*
 * Draws a textured quad before the solid objects of one camera. Setting a size builds a pass and
 * registers this component with the renderer, which then asks it for passes; it adds its own only
 * for the camera on its object. The picture is kept in the material rather than in the pass, so
 * the two can be set in either order, but the material has to be there before both.
 */
#include "client/ui/backdrops/UI3DCameraBackground.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<UI3DCameraBackground, Component>("Quillmark.UI.UI3DCameraBackground")
        .Members<&UI3DCameraBackground::backgroundMat, &UI3DCameraBackground::SetBackgroundSize,
                 &UI3DCameraBackground::SetBackgroundTex, &UI3DCameraBackground::Clear,
                 &UI3DCameraBackground::SetPostEffect>();

// Keeps its own reference to the material and a copy of the quad, and nothing of the component. If
// backgroundMat is replaced, the new one is drawn only after the size has been set again.
class UI3DCameraBackground::Pass : public RenderPass
{
public:
    Pass(const UI3DCameraBackground &aOwner, const Quad &aQuad)
        : RenderPass(BEFORE_SOLID), mMaterial(aOwner.backgroundMat), mQuad(aQuad)
    {
    }

    void Draw(Renderer &aRenderer, Camera & /*aCamera*/) override
    {
        static const PropertyName PICTURE("_MainTex");
        Material *material = mMaterial.Get();
        if (!material) return;
        // Looked up at each draw, so a new picture shows without a new pass.
        const Ref<Texture> *found = material->Textures.Find(PICTURE);
        Texture *picture = found ? found->Get() : nullptr;
        aRenderer.Painter().Add(
            mQuad, {.Material = material, .Picture = picture, .NeedsMipmaps = picture && picture->HasMipmaps});
    }

private:
    const Ref<Material> mMaterial;
    const Quad mQuad;
};

bool UI3DCameraBackground::HasMaterial() const
{
    if (!backgroundMat) Console::Error("需要先设定backgroundMat!");
    return bool(backgroundMat);
}

void UI3DCameraBackground::SetBackgroundSize(float aLeft, float aTop, float aRight, float aBottom)
{
    if (!HasMaterial()) return;
    // Takes the earlier registration back, or AddPass would be bound twice and the pass added
    // twice.
    Clear();
    const auto corner = [](float aX, float aY, float aU, float aV) {
        return Vertex{.Position = {aX, aY, 1}, .Uv = {aU, aV}};
    };
    mPass = std::make_shared<Pass>(*this, Quad{corner(aLeft, aTop, 0, 0), corner(aRight, aTop, 1, 0),
                                               corner(aRight, aBottom, 1, 1), corner(aLeft, aBottom, 0, 1)});
    Renderer::Features += Bind(this, &UI3DCameraBackground::AddPass);
}

void UI3DCameraBackground::SetBackgroundTex(Texture *aTexture)
{
    if (!HasMaterial()) return;
    if (!aTexture) return Clear();
    // Stays in the material when the background is cleared, and is there again once a size is set.
    backgroundMat->Textures["_MainTex"] = aTexture;
}

void UI3DCameraBackground::Clear()
{
    // Without a pass nothing is registered, so repeated calls do no harm.
    if (!std::exchange(mPass, nullptr)) return;
    Renderer::Features -= Bind(this, &UI3DCameraBackground::AddPass);
}

void UI3DCameraBackground::AddPass(Camera &aCamera, RenderPasses &aPasses) const
{
    // Renderer::Features is shared by all cameras, hence the comparison.
    if (&aCamera.Owner() == &Owner()) aPasses.push_back(mPass);
}
}
