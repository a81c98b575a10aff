#include "client/ui/hints/Sight.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"

using namespace Engine;

bool Sight::PlaceIn(const RectTransform &aRect, const Vector3 &aPoint, const Camera *aCamera, Vector2 &aPlace)
{
    return ScreenPoint::ToRect(aRect, ScreenPoint::FromWorld(aPoint, aCamera), Canvas::CameraAt(aRect.Owner()), aPlace);
}
