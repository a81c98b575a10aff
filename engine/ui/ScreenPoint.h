#pragma once

#include "engine/scene/RectTransform.h"

namespace Engine
{
class Camera;

/// From points of the screen, in pixels, to rects. Without a camera, the rect is on a canvas that lies over the screen.
class ScreenPoint
{
public:
    /// In the rect's space. False if the camera sees the rect's plane nowhere in that direction.
    static bool ToRect(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera, Vector2 &aResult);
    static bool IsIn(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera);
    static Vector2 FromWorld(const Vector3 &aPoint, const Camera *aCamera);
};
}
