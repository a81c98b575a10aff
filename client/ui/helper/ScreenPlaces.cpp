/*
 * Converts between the screen, the world and canvases. Most of it starts from the canvas above an
 * object and takes that canvas's camera for the conversion. That camera may be null, and
 * Convert2WorldPos then takes the point's x and y as world coordinates as they are.
 */
#include "client/ui/helper/ScreenPlaces.h"

#include "client/core/Log.h"
#include "engine/render/Screen.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ScreenPoint.h"

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
namespace
{
const Canvas *CanvasOf(const SceneObject &aObject)
{
    const auto *canvas = aObject.GetAbove<Canvas>();
    if (!canvas) Log::Warn("Can't find Canvas! " + aObject.Name());
    return canvas;
}
}

Vector2 ScreenPlaces::GetScreenPos(const SceneObject &aObject)
{
    const Canvas *canvas = CanvasOf(aObject);
    return canvas ? ScreenPoint::FromWorld(aObject.Transform().Position(), canvas->SeenBy()) : Vector2(0);
}

void ScreenPlaces::SetToScreenPos(const SceneObject &aObject, const Vector2 &aPoint)
{
    const Canvas *canvas = CanvasOf(aObject);
    if (!canvas) return;
    const RectTransform &plane = canvas->Owner().MakeRect();
    Vector2 point;
    // If the point can't be brought onto the canvas's plane, the object stays where it was.
    if (!ScreenPoint::ToRect(plane, aPoint, canvas->SeenBy(), point)) return;
    Transform &place = aObject.Transform();
    // The order matters: the world position puts it on the canvas's plane first, and the next step
    // reads the local position that results and flattens its depth to 0.
    place.SetPosition(plane.PointToWorld({point, 0}));
    place.SetLocalPosition({Vector2(place.LocalPosition()), 0});
}

bool ScreenPlaces::ContainsScreenPos(const SceneObject &aObject, const Vector2 &aPoint)
{
    const RectTransform *rect = aObject.Transform().AsRect();
    const auto *canvas = aObject.GetAbove<Canvas>();
    if (rect && canvas) return ScreenPoint::IsIn(*rect, aPoint, canvas->SeenBy());
    // A small c in the warning means that the canvas is missing, a capital one that the object has
    // no rect.
    Log::Warn((rect ? "Can't find canvas! " : "Can't find Canvas! ") + aObject.Name());
    return false;
}

Vector3 ScreenPlaces::Convert2WorldPos(const SceneObject &aObject, const Vector3 &aPoint)
{
    const Canvas *canvas = CanvasOf(aObject);
    if (!canvas) return Vector3(0);
    const Camera *camera = canvas->SeenBy();
    return {Vector2(camera ? camera->ScreenToWorld(aPoint) : aPoint), aObject.Transform().Position().z};
}

Canvas *ScreenPlaces::GetBelongCanvas(const Transform *aTransform)
{
    return aTransform ? aTransform->Owner().GetAbove<Canvas>() : nullptr;
}

Vector2 ScreenPlaces::GetCanvasSize(const Canvas *aCanvas)
{
    const auto *scaler = aCanvas ? aCanvas->Owner().Get<CanvasScaler>() : nullptr;
    const Vector2 screen = Screen::Size(), reference = scaler ? scaler->ReferenceFor(screen) : Vector2(0);
    // Without a scaler the reference is (0, 0) and ends here, as does an empty screen. This keeps
    // the divisions below from dividing by 0.
    if (!(std::min({screen.x, screen.y, reference.x, reference.y}) > 0)) return Vector2(0);
    const float shape = screen.x / screen.y, wanted = reference.x / reference.y;
    // One side of the reference is kept and the other grows. With a reference of 1920 x 1080, a
    // screen of 2400 x 1080 is wider and gives 2400 x 1080; one of 1024 x 768 is narrower and
    // gives 1920 x 1440.
    if (shape > wanted) return {shape / wanted * reference.x, reference.y};
    return {reference.x, 1 / shape / (reference.y / reference.x) * reference.y};
}
}
