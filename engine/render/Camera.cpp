#include "engine/render/Camera.h"

#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<Camera, Component>("Engine.Camera")
        .Members<&Camera::Height, &Camera::FieldOfView, &Camera::Near, &Camera::Far, &Camera::Background,
                 &Camera::Layers, &Camera::Order, &Camera::Target, &Camera::Replacement, &Camera::ReplacementTag,
                 &Camera::HeightAt, &Camera::WorldToScreen, &Camera::ScreenToWorld, &Camera::Main>()
        .Derived<&Camera::PictureSize>();
static const auto screen = Describe<Screen>("Engine.Screen").Members<&Screen::Width, &Screen::Height>();

static std::vector<Camera *> active;

static Matrix PlaceOf(const Transform &aTransform)
{
    return Placement(aTransform.Position(), aTransform.Rotation(), Vector3(1));
}

Vector2 Camera::PictureSize() const
{
    const RenderTexture *target = Target.Get();
    return target ? Vector2(target->Width(), target->Height()) : Screen::Size();
}

float Camera::HeightAt(float aDistance) const
{
    return FieldOfView > 0 ? 2 * aDistance * std::tan(glm::radians(FieldOfView) / 2) : Height;
}

Matrix Camera::ToView(float aShape) const
{
    const Vector2 scale = Vector2(1 / aShape, 1) * (2 / HeightAt(1));
    const Matrix fromWorld = glm::inverse(PlaceOf(Transform()));
    if (FieldOfView <= 0)
        return Matrix(Vector4(scale.x, 0, 0, 0), Vector4(0, scale.y, 0, 0), Vector4(0, 0, 2 / Far, 0),
                      Vector4(0, 0, -1, 1)) *
               fromWorld;
    const float depth = Far - Near;
    return Matrix(Vector4(scale.x, 0, 0, 0), Vector4(0, scale.y, 0, 0), Vector4(0, 0, (Far + Near) / depth, 1),
                  Vector4(0, 0, -2 * Far * Near / depth, 0)) *
           fromWorld;
}

Vector3 Camera::WorldToScreen(const Vector3 &aPoint) const
{
    const Vector3 seen = glm::inverse(PlaceOf(Transform())) * Vector4(aPoint, 1);
    const Vector2 size = PictureSize();
    const float height = HeightAt(seen.z);
    // With perspective all is infinitely large where the camera is.
    return {size * 0.5f + (height == 0 ? Vector2(0) : Vector2(seen) * size.y / height), seen.z};
}

Vector3 Camera::ScreenToWorld(const Vector3 &aPoint) const
{
    const Vector2 size = PictureSize();
    return PlaceOf(Transform()) * Vector4((Vector2(aPoint) - size * 0.5f) * HeightAt(aPoint.z) / size.y, aPoint.z, 1);
}

const std::vector<Camera *> &Camera::Active()
{
    const auto earlier = [](const Camera *aLeft, const Camera *aRight)
    { return std::pair(aLeft->Order, aLeft->InstanceId()) < std::pair(aRight->Order, aRight->InstanceId()); };
    std::sort(active.begin(), active.end(), earlier);
    return active;
}

Camera *Camera::Main()
{
    for (Camera *camera : Active())
        if (!camera->Target) return camera;
    return nullptr;
}

void Camera::OnEnable() { active.push_back(this); }

void Camera::OnDisable() { std::erase(active, this); }
}
