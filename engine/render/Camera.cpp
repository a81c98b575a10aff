/*
 * Turns the fields of a camera into matrices, and converts points between the world and its
 * picture with them. Matrices that were set take the place of the object's placement and of the
 * fields, so the methods here ask for them first. Enabled cameras stand in one shared list, which
 * is sorted and joined with the stacks when somebody asks for the drawing order. Drawing once on a
 * texture goes through the current renderer, and does nothing without one.
 */
#include "engine/render/Camera.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/TargetPool.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<Camera, Component>("Engine.Camera")
        .Members<&Camera::Height, &Camera::FieldOfView, &Camera::Near, &Camera::Far, &Camera::Background,
                 &Camera::Clears, &Camera::Layers, &Camera::Order, &Camera::IsMain, &Camera::Stack, &Camera::IsOverlay,
                 &Camera::Target, &Camera::Replacement, &Camera::ReplacementTag, &Camera::PostProcessing,
                 &Camera::HeightAt, &Camera::WorldToScreen, &Camera::ScreenToWorld, &Camera::WorldToViewport,
                 &Camera::ViewportToWorld, &Camera::Orthographic, &Camera::ResetMatrices, &Camera::DrawOn,
                 &Camera::DrawOnSide, &Camera::Main>()
        .Defaults<&Camera::DrawOn>({nullptr})
        .Derived<&Camera::ToCamera, &Camera::SetToCamera>()
        .Derived<&Camera::Projection, &Camera::SetProjection>()
        .Derived<&Camera::Shape>()
        .Derived<&Camera::Form>()
        .Derived<&Camera::PictureSize>();
static const auto screen =
    Describe<Screen>("Engine.Screen").Members<&Screen::Width, &Screen::Height, &Screen::IsWindow>();

static std::vector<Camera *> active;

static Matrix PlaceOf(const Transform &aTransform)
{
    // The scale is left out: a scaled object must not stretch what its camera sees.
    return Placement(aTransform.Position(), aTransform.Rotation(), Vector3(1));
}

Vector2 Camera::PictureSize() const
{
    const RenderTexture *target = Target.Get();
    return target ? Vector2(target->Width(), target->Height()) : Screen::Size();
}

TargetForm Camera::Form() const
{
    const RenderTexture *target = Target.Get();
    return target ? target->Form() : TargetForm{.Width = Screen::Width(), .Height = Screen::Height()};
}

float Camera::Shape() const
{
    const Vector2 size = PictureSize();
    return size.x / size.y;
}

float Camera::HeightAt(float aDistance) const
{
    // The picture spans 2 in y after the division by w, so the height is 2 * w / scale. The scale
    // is negative in a projection that is upside down, hence its absolute value.
    if (mProjection) return 2 * ((*mProjection)[2].w * aDistance + (*mProjection)[3].w) / std::abs((*mProjection)[1].y);
    // 90 degrees at a distance of 10 give 2 * 10 * tan(45°) = 20.
    return FieldOfView > 0 ? 2 * aDistance * std::tan(glm::radians(FieldOfView) / 2) : Height;
}

Matrix Camera::ToCamera() const { return mToCamera ? *mToCamera : glm::inverse(PlaceOf(Transform())); }

Matrix Camera::ProjectionFor(float aShape) const
{
    // A projection that was set is used as it is, whatever the shape.
    if (mProjection) return *mProjection;
    const Vector2 scale = Vector2(1 / aShape, 1) * (2 / HeightAt(1));
    // Depth runs from -1 at the camera itself to 1 at `Far`; `Near` plays no part without
    // perspective.
    if (FieldOfView <= 0)
        return {Vector4(scale.x, 0, 0, 0), Vector4(0, scale.y, 0, 0), Vector4(0, 0, 2 / Far, 0), Vector4(0, 0, -1, 1)};
    const float depth = Far - Near;
    // The 1 in the third column puts the distance into w, which makes far things smaller. A
    // distance of `Near` gives z = -Near and so a depth of -1, `Far` gives 1. The two must differ.
    return {Vector4(scale.x, 0, 0, 0), Vector4(0, scale.y, 0, 0), Vector4(0, 0, (Far + Near) / depth, 1),
            Vector4(0, 0, -2 * Far * Near / depth, 0)};
}

Matrix Camera::Orthographic(float aLeft, float aRight, float aBottom, float aTop, float aNear, float aFar)
{
    // Opposite sides must differ. From 0 to 10, the scale is 0.2 and the shift -1, so 0 lands on
    // -1 and 10 on 1.
    const Vector3 from(aLeft, aBottom, aNear), to(aRight, aTop, aFar), scale = 2.0f / (to - from);
    return {Vector4(scale.x, 0, 0, 0), Vector4(0, scale.y, 0, 0), Vector4(0, 0, scale.z, 0),
            Vector4(-(from + to) / (to - from), 1)};
}

void Camera::ResetMatrices()
{
    mToCamera.reset();
    mProjection.reset();
}

Vector3 Camera::Forward() const
{
    if (!mToCamera) return Transform().Forward();
    // The third row turns world directions into distance from the camera, so for a matrix without
    // scale it is the forward axis in the world.
    return {(*mToCamera)[0].z, (*mToCamera)[1].z, (*mToCamera)[2].z};
}

bool Camera::IsMirrored() const
{
    const bool isTurned = mToCamera && glm::determinant(glm::mat3(*mToCamera)) < 0;
    // Two mirrorings cancel each other, so just one of the matrices may do it.
    return isTurned != (mProjection && (*mProjection)[0].x * (*mProjection)[1].y < 0);
}

Vector3 Camera::WorldToViewport(const Vector3 &aPoint) const
{
    return WorldToScreen(aPoint) / Vector3(PictureSize(), 1);
}

Vector3 Camera::ViewportToWorld(const Vector3 &aPoint) const
{
    return ScreenToWorld(aPoint * Vector3(PictureSize(), 1));
}

Vector3 Camera::WorldToScreen(const Vector3 &aPoint) const
{
    const Matrix toCamera = ToCamera();
    const Vector3 seen = toCamera * Vector4(aPoint, 1);
    const Vector2 size = PictureSize();
    const Vector4 place = Projection() * Vector4(seen, 1);
    // With perspective all is infinitely large where the camera is. Rounding misses that place by a little.
    const bool isThere = std::abs(place.w) < 1e-6f * glm::length(toCamera[3]);
    // At the camera's place there is nothing to divide by, and the middle of the picture is given.
    // Otherwise -1 to 1 becomes 0 to the size: 0.5 on a width of 800 gives 800 * 0.5 * 1.5 = 600.
    return {size * 0.5f * (isThere ? Vector2(1) : Vector2(place) / place.w + 1.0f), seen.z};
}

Vector3 Camera::ScreenToWorld(const Vector3 &aPoint) const
{
    const Matrix projection = Projection();
    const Vector2 place = Vector2(aPoint) / PictureSize() * 2.0f - 1.0f;
    // Undoes the projection by hand, as z is a distance here and not a depth: w follows from the
    // distance, and x and y are then solved for one by one. This holds for projections where x and
    // y don't mix and w depends on the distance alone.
    const float distance = aPoint.z, size = projection[2].w * distance + projection[3].w;
    const Vector2 shift = Vector2(projection[2]) * distance + Vector2(projection[3]);
    const Vector2 seen = (place * size - shift) / Vector2(projection[0].x, projection[1].y);
    return glm::inverse(ToCamera()) * Vector4(seen, distance, 1);
}

void Camera::DrawOn(RenderTexture *aTarget)
{
    if (!aTarget) aTarget = Target.Get();
    if (!aTarget) throw std::invalid_argument(ToText() + " can draw once only on a texture");
    if (aTarget->IsCube())
        for (int32_t side = 0; side < 6; ++side) DrawOnSide(aTarget, side);
    else if (Renderer *renderer = Renderer::Current()) renderer->DrawOnce(*this, *aTarget);
}

void Camera::DrawOnSide(RenderTexture *aCube, int32_t aSide)
{
    if (!aCube || !aCube->IsCube() || aSide < 0 || aSide > 5)
        throw std::invalid_argument("a camera draws on the sides 0 to 5 of a cube");
    Renderer *renderer = Renderer::Current();
    if (!renderer) return;

    // Degrees around x, y and z, in the order of the cube's sides.
    static constexpr Vector3 WAYS[] = {{0, 90, 0}, {0, -90, 0}, {-90, 0, 0}, {90, 0, 0}, {0, 0, 0}, {0, 180, 0}};
    // The camera may be gone after it has drawn; then its fields must not be touched any more.
    const Ref<Camera> self = this;
    // Six square views of 90 degrees meet at their edges without a gap.
    const float view = std::exchange(FieldOfView, 90.0f);
    const Quaternion rotation = Transform().Rotation();
    // With these still set, neither the rotation nor the field of view would count.
    const auto toCamera = std::exchange(mToCamera, {}), projection = std::exchange(mProjection, {});
    Transform().SetRotation(FromEuler(WAYS[aSide]));
    TargetForm form = aCube->Form();
    form.IsCube = form.HasMipmaps = false;
    RenderTexture *picture = TargetPool::Take(form, "");
    Guard("a camera that looks around", [&] { renderer->DrawOnce(*this, *picture); });
    // The copy comes before the release, and the release before the check of `self`, so the
    // picture goes back to the pool in either case.
    aCube->Take(*picture, aSide);
    TargetPool::Release(picture);
    if (!self) return;
    FieldOfView = view;
    Transform().SetRotation(rotation);
    mToCamera = toCamera;
    mProjection = projection;
}

const std::vector<Camera *> &Camera::Active()
{
    // The id decides between equal orders, which `std::sort` alone might exchange from call to
    // call.
    const auto earlier = [](const Camera *aLeft, const Camera *aRight)
    { return std::pair(aLeft->Order, aLeft->InstanceId()) < std::pair(aRight->Order, aRight->InstanceId()); };
    std::sort(active.begin(), active.end(), earlier);
    if (std::ranges::none_of(active, &Camera::IsOverlay)) return active;

    // Kept between calls, so a result holds until the next call; the list returned above also
    // changes when cameras are switched on or off.
    static std::vector<Camera *> drawn;
    drawn.clear();
    for (Camera *camera : active)
    {
        if (camera->IsOverlay) continue;
        drawn.push_back(camera);
        // An overlay comes right after the camera whose stack names it, and its own stack isn't
        // followed. With A (order 0, stack C), B (order 1) and overlay C (order -5), the result is
        // A, C, B.
        for (const Ref<Camera> &over : camera->Stack)
            if (over && over->IsOverlay && over->IsActive()) drawn.push_back(over.Get());
    }
    return drawn;
}

Camera *Camera::Main()
{
    Camera *first = nullptr;
    for (Camera *camera : Active())
    {
        if (camera->Target) continue;
        if (camera->IsMain) return camera;
        if (!first) first = camera;
    }
    return first;
}

void Camera::OnEnable() { active.push_back(this); }

void Camera::OnDisable() { std::erase(active, this); }
}
