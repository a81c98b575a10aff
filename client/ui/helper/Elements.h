#pragma once

#include "engine/render/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// Places, turns, colours and ends what screens consist of. Where a thing has no rect, those that need one warn.
class Elements
{
public:
    using SceneObject = Engine::SceneObject;
    using Transform = Engine::Transform;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

    /// Switches it on below that parent, with that place and rotation there. A scale of 0 is 1.
    static void ResetTransform(Transform &aTransform, Transform *aParent, float aScale, float aX, float aY, float aZ,
                               float aRotationX, float aRotationY, float aRotationZ);
    /// It fills its parent.
    static void SetToFullscreenAnchor(Engine::RectTransform &aRect) { aRect.FillParent(); }
    /// Its middle lies on its anchors.
    static void ResetElementUI(const SceneObject &aObject);
    static Vector2 GetElementAnchoredPosition(const SceneObject &aObject);
    /// Without a scale, or with one of 0, it keeps its own.
    static void UpdateElementPositionUI(const SceneObject &aObject, const Vector2 &aPosition, const Vector3 &aAngles,
                                        const Vector3 &aScale);

    /// Of the graphic on it; with the last argument of all below too that are switched on.
    static void SetMaterial(const Transform *aTransform, Engine::Material *aMaterial, bool aIsForChildren);
    /// None without a graphic.
    static Engine::Material *GetMaterial(const Transform &aTransform);

    /// Now, not at the end of the frame.
    static void DestoryAllChild(const SceneObject &aObject);
    static bool CheckDestroyed(const SceneObject *aObject) { return !aObject; }
};
}
