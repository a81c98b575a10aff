/*
 * Converts between places on the screen and in the world or on a rect. Without a camera, pixels
 * count as world coordinates.
 */
#include "engine/ui/ScreenPoint.h"

#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Engine
{
static const auto description = Describe<ScreenPoint>("Engine.ScreenPoint")
                                    .Members<&ScreenPoint::ToRect, &ScreenPoint::IsIn, &ScreenPoint::FromWorld>();

bool ScreenPoint::ToRect(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera, Vector2 &aResult)
{
    const auto at = [&](float aDepth) {
        return aCamera ? aCamera->ScreenToWorld({aPoint, aCamera->Near + aDepth}) : Vector3(aPoint, aDepth);
    };
    const Matrix fromWorld = aRect.FromWorld();
    // Two depths under the same pixel give a line in the rect's own space, where the rect lies at
    // z = 0. From z = -4 with a step of 2, it is met at distance 2.
    const Vector3 near = fromWorld * Vector4(at(0), 1), way = Vector3(fromWorld * Vector4(at(1), 1)) - near;
    const float distance = -near.z / way.z;
    // A line parallel to the rect divides by 0 and is refused here, as is a hit before the
    // camera's near plane. `aResult` is left untouched then.
    if (!std::isfinite(distance) || (aCamera && distance < 0)) return false;
    aResult = Vector2(near + way * distance);
    return true;
}

bool ScreenPoint::IsIn(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera)
{
    Vector2 point;
    // The order matters: `point` is set only if `ToRect` succeeds.
    return ToRect(aRect, aPoint, aCamera, point) && aRect.Rect().Contains(point);
}

Vector2 ScreenPoint::FromWorld(const Vector3 &aPoint, const Camera *aCamera)
{
    return aCamera ? Vector2(aCamera->WorldToScreen(aPoint)) : Vector2(aPoint);
}
}
