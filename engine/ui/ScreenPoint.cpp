#include "engine/ui/ScreenPoint.h"

#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Engine
{
static const auto description = Describe<ScreenPoint>("Engine.ScreenPoint")
                                    .Members<&ScreenPoint::ToRect, &ScreenPoint::IsIn, &ScreenPoint::FromWorld>();

bool ScreenPoint::ToRect(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera, Vector2 &aResult)
{
    const Matrix fromWorld = aRect.FromWorld();
    if (!aCamera)
    {
        aResult = Vector2(fromWorld * Vector4(aPoint, 0, 1));
        return fromWorld != Matrix(0);
    }
    const Vector3 near = fromWorld * Vector4(aCamera->ScreenToWorld({aPoint, aCamera->Near}), 1);
    const Vector3 way = Vector3(fromWorld * Vector4(aCamera->ScreenToWorld({aPoint, aCamera->Near + 1}), 1)) - near;
    const float distance = -near.z / way.z;
    if (!(distance >= 0) || !std::isfinite(distance)) return false;
    aResult = Vector2(near + way * distance);
    return true;
}

bool ScreenPoint::IsIn(const RectTransform &aRect, const Vector2 &aPoint, const Camera *aCamera)
{
    Vector2 point;
    return ToRect(aRect, aPoint, aCamera, point) && aRect.Rect().Contains(point);
}

Vector2 ScreenPoint::FromWorld(const Vector3 &aPoint, const Camera *aCamera)
{
    return aCamera ? Vector2(aCamera->WorldToScreen(aPoint)) : Vector2(aPoint);
}
}
