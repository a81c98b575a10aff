/*
 * Carries the placement of a template's top object over to its copy. Create reads the local
 * values, and for a rect transform its layout too; Apply writes them to the copy. As the values
 * are relative to the parent, the parent has to be set before Apply.
 */
#include "client/assets/instances/PrefabTransInfo.h"

#include "engine/core/Describe.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace ResourceManager
{
static const auto description =
    Describe<PrefabTransInfo>("ResourceManager.PrefabTransInfo")
        .Constructor<>()
        .Members<&PrefabTransInfo::Create, &PrefabTransInfo::Apply, &PrefabTransInfo::scale, &PrefabTransInfo::position,
                 &PrefabTransInfo::rotation, &PrefabTransInfo::rectOffsetMin, &PrefabTransInfo::rectOffsetMax,
                 &PrefabTransInfo::rectAnchorMin, &PrefabTransInfo::rectAnchorMax,
                 &PrefabTransInfo::rectAnchoredPosition, &PrefabTransInfo::rectAnchoredPosition3D,
                 &PrefabTransInfo::rectPivot, &PrefabTransInfo::rectSizeDelta>();

PrefabTransInfo PrefabTransInfo::Create(const SceneObject &aTemplate)
{
    Transform &place = aTemplate.Transform();
    PrefabTransInfo info{
        .scale = place.LocalScale(), .position = place.LocalPosition(), .rotation = place.LocalRotation()};
    // For a plain transform the rect fields keep their zeros. Apply passes over them, since the
    // copy of such a template has a plain transform too.
    if (const RectTransform *rect = place.AsRect())
    {
        // Reading changes nothing, so unlike in Apply the order is free here.
        info.rectAnchoredPosition = rect->AnchoredPosition();
        info.rectAnchoredPosition3D = rect->AnchoredPosition3D();
        info.rectPivot = rect->Pivot();
        info.rectSizeDelta = rect->SizeDelta();
        info.rectAnchorMax = rect->AnchorMax();
        info.rectAnchorMin = rect->AnchorMin();
        info.rectOffsetMax = rect->OffsetMax();
        info.rectOffsetMin = rect->OffsetMin();
    }
    return info;
}

void PrefabTransInfo::Apply(Transform &aTransform) const
{
    aTransform.SetLocalScale(scale);
    aTransform.SetLocalRotation(rotation);
    aTransform.SetLocalPosition(position);
    RectTransform *rect = aTransform.AsRect();
    if (!rect) return;
    // In this order: offsets change the size and the anchored position.
    rect->SetPivot(rectPivot);
    rect->SetSizeDelta(rectSizeDelta);
    rect->SetOffsetMax(rectOffsetMax);
    rect->SetOffsetMin(rectOffsetMin);
    rect->SetAnchorMax(rectAnchorMax);
    rect->SetAnchorMin(rectAnchorMin);
    // Comes after the offsets, which have moved the anchored position by now; setting it earlier
    // would lose the template's value.
    rect->SetAnchoredPosition(rectAnchoredPosition);
    // Sets the position once more, this time with its third coordinate, which the two-part value
    // above lacks.
    rect->SetAnchoredPosition3D(rectAnchoredPosition3D);
}
}
