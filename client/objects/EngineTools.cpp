/*
 * Moves objects below other parents, builds paths of names, and carries points from one camera's
 * view to another's or into a rect. The two rect methods begin with SetParent, which clears the
 * local place, and then lay out the rect on top of that. The conversions go through screen
 * coordinates and change nothing in the scene.
 */
#include "client/objects/EngineTools.h"

#include "client/objects/EngineExtension.h"
#include "engine/render/Camera.h"
#include "engine/ui/ScreenPoint.h"

using namespace Engine;

void EngineTools::SetParent(Transform &aTransform, Transform *aParent)
{
    // The parent comes first, as the local values below are meant relative to the new one.
    aTransform.SetParent(aParent, false);
    aTransform.SetLocalPosition({0, 0, 0});
    aTransform.SetLocalRotation({1, 0, 0, 0});
    aTransform.SetLocalScale({1, 1, 1});
}

void EngineTools::SetFullScreenParent(Transform &aTransform, Transform *aParent)
{
    SceneObject &object = aTransform.Owner(); // its transform may be replaced by a rect transform
    SetParent(aTransform, aParent);
    object.MakeRect().FillParent();
}

void EngineTools::SetCenterParent(Transform &aTransform, Transform *aParent)
{
    SceneObject &object = aTransform.Owner();
    SetParent(aTransform, aParent);
    RectTransform &rect = object.MakeRect();
    rect.SetAnchorMin({0.5f, 0.5f});
    rect.SetAnchorMax({0.5f, 0.5f});
    rect.SetAnchoredPosition({0, 0});
    // With both anchors in one point, a negative delta would be a negative size: (-20, 30) becomes
    // (20, 30).
    rect.SetSizeDelta(glm::abs(rect.SizeDelta()));
}

void EngineTools::SetLayer(int32_t aLayer, const Transform &aTransform)
{
    Quillmark::EngineExtension::SetLayerRecursively(aTransform.Owner(), aLayer);
}

std::string EngineTools::GetTransformPath(const Transform *aRoot, const Transform *aCurrent)
{
    if (!aRoot || !aCurrent) return "";
    std::string path = aCurrent->Name();
    // The root is looked for only above the object. If both are the same, the path therefore
    // starts from the top.
    for (const Transform *above = aCurrent->Parent(); above && above != aRoot; above = above->Parent())
        path = above->Name() + "/" + path;
    return path;
}

Vector3 EngineTools::ConvertCameraPosition(const Vector3 &aPosition, const Camera &aSourceCamera,
                                           const Camera &aTargetCamera, float aRate)
{
    constexpr float FAR_OFF = -999999;
    const Vector3 place = aTargetCamera.ScreenToWorld(aSourceCamera.WorldToScreen(aPosition) * aRate);
    // Only the sign of the depth is used: the result lies at 0 or at FAR_OFF, while x and y stay
    // as converted.
    return {place.x, place.y, place.z < 0 ? FAR_OFF : 0};
}

Vector3 EngineTools::WorldToUIPosition(const RectTransform &aParent, const Vector3 &aPosition,
                                       const Camera &aThreeDCamera, const Camera *aUiCamera)
{
    const Vector3 point = aThreeDCamera.WorldToScreen(aPosition);
    Vector2 place{};
    ScreenPoint::ToRect(aParent, Vector2(point), aUiCamera, place);
    // At a depth of -5, a place of (30, -10) becomes (-30, 10, 0).
    return {point.z < 0 ? -place : place, 0};
}
