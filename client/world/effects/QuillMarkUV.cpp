#include "client/world/effects/QuillMarkUV.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Art
{
static const auto description =
    Describe<QuillMarkUV, Component>("Quillmark.Art.QuillMarkUV").Members<&QuillMarkUV::USpeed, &QuillMarkUV::VSpeed>();

/// How often it is repeated each way, and how far it is shifted.
static Vector4 &LieOf(Material &aMaterial)
{
    static const PropertyName LIE("_MainTex_ST");
    if (!aMaterial.Vectors.Find(LIE)) aMaterial.Vectors[LIE] = {1, 1, 0, 0};
    return aMaterial.Vectors[LIE];
}

void QuillMarkUV::OnStart()
{
    mRenderer = Owner().Get<MeshRenderer>();
    if ((USpeed == 0 && VSpeed == 0) || !mRenderer || !mRenderer->Material()) return SetEnabled(false);
    const Vector4 &lie = LieOf(*mRenderer->Material());
    mOffset = {lie.z, lie.w};
}

void QuillMarkUV::OnUpdate()
{
    Material *material = mRenderer ? mRenderer->Material() : nullptr; // once it has faded, it is another one
    if (!material) return;
    static const PropertyName PICTURE("_MainTex");
    const Ref<Texture> *texture = material->Textures.Find(PICTURE);
    constexpr double MOST = 64; // shaders get floats, which are coarse beyond it; what doesn't repeat is gone by then
    mOffset += glm::dvec2(Vector2(USpeed, VSpeed) * Time::Delta());
    if (texture && *texture && (*texture)->Wrap != Texture::EWrap::CLAMP) mOffset -= MOST * glm::trunc(mOffset / MOST);
    Vector4 &lie = LieOf(*material);
    lie.z = float(mOffset.x);
    lie.w = float(mOffset.y);
}
}
