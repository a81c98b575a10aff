#include "client/sky/shadows/ShadowLit.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"

using namespace Engine;
using Quillmark::Framework::Log;

static const auto description =
    Describe<ShadowLit, Component>("ShadowLit")
        .Members<&ShadowLit::TransChest, &ShadowLit::TransZero, &ShadowLit::TransFoot, &ShadowLit::SlotOffsetFromZero,
                 &ShadowLit::Use, &ShadowLit::Scale, &ShadowLit::scaleFator>();

void ShadowLit::OnCreate()
{
    mRoot = Transform().Parent();
    if (!Use) return Owner().SetActive(false);
    if (!TransFoot || !TransZero)
    {
        Log::Fatal("没有设置slot_foot 或 slot_zero  " + (mRoot ? mRoot->Name() : ""));
        return Owner().SetActive(false);
    }
    Transform().SetLocalScale(Transform().LocalScale() * std::max(1.0f, Scale));
    if (MeshRenderer *renderer = Owner().GetBelow<MeshRenderer>()) mMaterial = renderer->OwnMaterial();
}

void ShadowLit::SetAlpha(float aAlpha)
{
    static const PropertyName ALPHA("_Alpha");
    if (mMaterial) mMaterial->Floats[ALPHA] = aAlpha;
}

void ShadowLit::OnLateUpdate()
{
    if (!TransChest || !TransFoot) return;
    const Vector3 chest = TransChest->Position();
    Transform().SetPosition(Vector3(chest.x, 0.1f, chest.z) + SlotOffsetFromZero);
    const float height = TransFoot->Position().y;
    if (std::abs(height - lastHeight) > 0.01f)
    {
        SetAlpha(std::max(0.0f, 1 - lastHeight * scaleFator));
        lastHeight = height;
    }
    if (!mRoot || mRoot->Position().y >= 0) return;
    SetAlpha(0); // it is under the ground
    lastHeight = 0;
}
