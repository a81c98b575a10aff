#pragma once

#include "engine/ui/Canvas.h"

namespace Quillmark::UI
{
/// Between points of the screen, in pixels from its lower left corner, and things on canvases. Without a canvas around
/// the thing, a warning and nothing else.
class ScreenPlaces
{
public:
    using SceneObject = Engine::SceneObject;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

    static Vector2 GetScreenPos(const SceneObject &aObject);
    /// Puts it there, in its parent's plane.
    static void SetToScreenPos(const SceneObject &aObject, const Vector2 &aPoint);
    /// Whether the point is within its rect.
    static bool ContainsScreenPos(const SceneObject &aObject, const Vector2 &aPoint);
    /// In the world, so far from the camera as the point's depth says; but as deep in the world as the thing.
    static Vector3 Convert2WorldPos(const SceneObject &aObject, const Vector3 &aPoint);

    /// The nearest around it, or none.
    static Engine::Canvas *GetBelongCanvas(const Engine::Transform *aTransform);
    /// In its units, if all of the size that its `CanvasScaler` refers to is to be seen; (0, 0) without one.
    static Vector2 GetCanvasSize(const Engine::Canvas *aCanvas);
};
}
