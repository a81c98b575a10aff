/*
 * Helpers that place objects of a screen, set their materials and destroy their children. Those
 * that need a RectTransform get it from RectOf, which warns and returns null where there is none;
 * they then change nothing or answer (0, 0). No state is kept between calls.
 */
#include "client/ui/helper/Elements.h"

#include "client/core/Log.h"
#include "engine/ui/Graphic.h"

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
namespace
{
RectTransform *RectOf(const SceneObject &aObject)
{
    RectTransform *rect = aObject.Transform().AsRect();
    if (!rect) Log::Warn("UIUtility.ResetElementUI: Can't find RectTransform! " + aObject.Name());
    return rect;
}
}

void Elements::ResetTransform(Transform &aTransform, Transform *aParent, float aScale, float aX, float aY, float aZ,
                              float aRotationX, float aRotationY, float aRotationZ)
{
    aTransform.Owner().SetActive(true);
    // The parent is set before scale, position and angles, so whatever the move does to these is
    // overwritten.
    aTransform.SetParent(aParent, false);
    aTransform.SetLocalScale(Vector3(aScale == 0 ? 1 : aScale));
    aTransform.SetLocalPosition({aX, aY, aZ});
    aTransform.SetLocalAngles({aRotationX, aRotationY, aRotationZ});
}

void Elements::ResetElementUI(const SceneObject &aObject)
{
    RectTransform *rect = RectOf(aObject);
    if (!rect) return;
    rect->SetPivot({0.5f, 0.5f});
    rect->SetAnchoredPosition({0, 0});
}

Vector2 Elements::GetElementAnchoredPosition(const SceneObject &aObject)
{
    const RectTransform *rect = RectOf(aObject);
    // (0, 0) is also a valid position, so only the warning in the log tells a missing rect from
    // one at its anchors.
    return rect ? rect->AnchoredPosition() : Vector2(0);
}

void Elements::UpdateElementPositionUI(const SceneObject &aObject, const Vector2 &aPosition, const Vector3 &aAngles,
                                       const Vector3 &aScale)
{
    RectTransform *rect = RectOf(aObject);
    if (!rect) return;
    rect->SetAnchoredPosition(aPosition);
    rect->SetLocalAngles(aAngles);
    // Compared as a whole: (0, 0, 0) leaves the scale alone, but (1, 0, 1) is applied and flattens
    // the object.
    if (aScale != Vector3(0)) rect->SetLocalScale(aScale);
}

void Elements::SetMaterial(const Transform *aTransform, Material *aMaterial, bool aIsForChildren)
{
    if (!aTransform) return Log::Warn("Set Material Err! Transform is null!");
    const SceneObject &object = aTransform->Owner();
    // Null is refused, so this can't take a material away from a graphic.
    if (!aMaterial) return Log::Warn("Set Material Err, Material is null! Object " + object.Name());
    if (auto *graphic = object.Get<Graphic>()) graphic->SetMaterial(aMaterial);
    if (!aIsForChildren) return;
    for (Graphic *graphic : object.GetAllBelow<Graphic>()) graphic->SetMaterial(aMaterial);
}

Material *Elements::GetMaterial(const Transform &aTransform)
{
    const auto *graphic = aTransform.Owner().Get<Graphic>();
    return graphic ? graphic->Material() : nullptr;
}

void Elements::DestoryAllChild(const SceneObject &aObject)
{
    // They are gathered first because destroying a child may change the list that the loop would
    // be walking.
    std::vector<Ref<SceneObject>> children; // the end of one may be that of others
    for (const Transform *child : aObject.Transform().Children()) children.emplace_back(&child->Owner());
    for (const Ref<SceneObject> &child : children) DestroyNow(child);
}
}
