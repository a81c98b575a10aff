/*
 * Keeps a shadow mesh below a figure's chest and fades it by the height of the foot. OnCreate
 * switches the object off if it isn't wanted or lacks a slot; otherwise OnLateUpdate moves it in
 * each frame, but touches the material only when the height has changed.
 */
#include "client/sky/shadows/ShadowLit.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::Log;

static const auto description =
    Describe<ShadowLit, Component>("ShadowLit")
        .Members<&ShadowLit::TransChest, &ShadowLit::TransZero, &ShadowLit::TransFoot, &ShadowLit::SlotOffsetFromZero,
                 &ShadowLit::Use, &ShadowLit::Scale, &ShadowLit::scaleFator, &ShadowLit::lastHeight>();

void ShadowLit::OnCreate()
{
    mRoot = Transform().Parent();
    if (!Use) return Owner().SetActive(false);
    if (!TransFoot || !TransZero)
    {
        Log::Fatal("没有设置slot_foot 或 slot_zero  " + (mRoot ? mRoot->Name() : ""));
        return Owner().SetActive(false);
    }
    Transform().SetLocalScale(Transform().LocalScale() * std::max(1.0f, std::exchange(Scale, 1.0f)));
    mRenderer = Owner().GetBelow<MeshRenderer>();
}

void ShadowLit::SetAlpha(float aAlpha)
{
    static const PropertyName ALPHA("_Alpha");
    if (mRenderer) mRenderer->OwnMaterial()->Floats.Set(ALPHA, aAlpha);
}

void ShadowLit::OnLateUpdate()
{
    if (!TransChest || !TransFoot) return;
    const Vector3 chest = TransChest->Position();
    Transform().SetPosition(Vector3(chest.x, 0.1f, chest.z) + SlotOffsetFromZero);
    const bool isUnderGround = mRoot && mRoot->Position().y < 0;
    const float height = isUnderGround ? INFINITY : TransFoot->Position().y;
    // Below ground, height and lastHeight are both infinite from the second frame on. Their
    // difference is NaN, which no comparison accepts, so the negated test returns here; "<= 0.01f"
    // would not.
    if (!(std::abs(height - lastHeight) > 0.01f)) return;
    lastHeight = height;
    // With scaleFator 1, a foot at 0.25 gives alpha 0.75, and from 1 upwards the shadow is gone.
    SetAlpha(isUnderGround ? 0 : std::max(0.0f, 1 - height * scaleFator));
}
