/*
 * Draws a quad with a material of its own, whose colour, texture and queue can be changed. One
 * quad serves all masks, while each mask has its own material. The setters go through Material(),
 * which makes it on first use, so they don't depend on OnCreate having run.
 */
#include "client/world/scene/ScreenMasking.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Framework
{
using Mask = ScreenMasking;
static const auto description =
    Describe<Mask, Component>("Quillmark.Framework.ScreenMasking")
        .Members<&Mask::mMaterialTemplete, &Mask::mMeshRenderer, &Mask::mMaterial, &Mask::SetColor, &Mask::SetTexture>()
        .Derived<&Mask::RenderQueue, &Mask::SetRenderQueue>();
static const auto shared = Describe<Public::ScreenMasking, Mask>("Quillmark.Public.ScreenMasking");

// Empty until the first mask is created.
Ref<Mesh> Mask::mMeshModel;

static Mesh *MakeQuad()
{
    constexpr float ENDLESS = 999999; // a quad that is always in view
    auto *quad = New<Mesh>("ScreenMasking");
    quad->SetPoints({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    quad->SetUvs({{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    quad->SetTriangles({0, 1, 3, 3, 1, 2}, 0);
    quad->SetBounds({Vector3(0), Vector3(ENDLESS / 2)});
    return quad;
}

Material &Mask::Material()
{
    if (!mMaterial)
    {
        mMaterial = Material::MakeOwn(mMaterialTemplete.Get(), *this);
        mMaterial->TwoSided = true; // the quad faces away
    }
    return *mMaterial;
}

void Mask::OnCreate()
{
    if (!mMaterialTemplete) Log::Warn(CallName("OnCreate") + ": it has no mMaterialTemplete");
    // A renderer named beforehand is used in place of the one on its object.
    if (!mMeshRenderer) mMeshRenderer = Owner().GetOrAdd<MeshRenderer>();
    Kept<Mesh> quad = mMeshModel;
    // Made anew whenever the shared reference is empty; the local handle holds the quad until the
    // renderer has it.
    if (!quad) quad = Keep(MakeQuad());
    mMeshModel = quad;
    mMeshRenderer->SetMesh(quad.Get());
    mMeshRenderer->SetMaterial(&Material());
    mMeshRenderer->CastsShadows = mMeshRenderer->TakesShadows = false;
}

void Mask::OnDestroy()
{
    // The renderer is a separate component, so it is told to let go of the shared quad.
    if (mMeshRenderer) mMeshRenderer->SetMesh(nullptr);
}

void Mask::SetColor(const Color &aColor) { Material().Colors["_Color"] = aColor; }

void Mask::SetTexture(Texture *aTexture)
{
    // The pointer serves as the switch: null turns the keyword off and also clears the texture.
    Material().SetKeyword("USE_TEXTURE", aTexture);
    Material().Textures["_MainTex"] = aTexture;
}

// Even asking for the queue makes the material if there is none yet.
int32_t Mask::RenderQueue() { return Material().OwnQueue(Material::SOLID_QUEUE); }
void Mask::SetRenderQueue(int32_t aQueue) { Material().Queue = aQueue; }
}
