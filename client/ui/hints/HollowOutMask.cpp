/*
 * Draws a surface with a rectangular hole around a target. Before each drawing, Follow works the
 * hole out anew and marks the mesh when it has changed; Fill then builds the mesh from it. The
 * target has three states: never set, alive, or destroyed since. Comparing with an empty Ref tells
 * the first from the last, while testing the Ref alone doesn't.
 */
#include "client/ui/hints/HollowOutMask.h"

#include "client/ui/hints/Sight.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"

using namespace Engine;

static const auto description = Describe<HollowOutMask, Graphic>("HollowOutMask")
                                    .Members<&HollowOutMask::mainCity, &HollowOutMask::SetTarget>()
                                    .Property<&HollowOutMask::Target, &HollowOutMask::SetTarget>("_target");

void HollowOutMask::SetTarget(RectTransform *aTarget)
{
    mTarget = aTarget;
    // While inactive it only notes the target; OnEnable starts the watching.
    if (IsActive()) Watch();
}

void HollowOutMask::Watch()
{
    // Removed first, so that repeated calls never leave it subscribed twice. A destroyed target
    // still counts as set below, so its end is noticed.
    Canvas::BeforeDraw -= Bind(this, &HollowOutMask::Follow);
    if (mTarget != Ref<RectTransform>()) Canvas::BeforeDraw += Bind(this, &HollowOutMask::Follow);
    Follow();
}

void HollowOutMask::OnEnable()
{
    Graphic::OnEnable();
    Watch();
}

void HollowOutMask::OnDisable()
{
    Graphic::OnDisable();
    Canvas::BeforeDraw -= Bind(this, &HollowOutMask::Follow);
}

void HollowOutMask::OnResized()
{
    Graphic::OnResized();
    Follow(); // the screen has changed, and the target may have moved with it
}

void HollowOutMask::Follow()
{
    constexpr float SAME = 1e-3f;
    const Engine::Rect hole = FindHole();
    // Without this, the mesh would be rebuilt for each drawing even while nothing moves.
    if (glm::distance(hole.Position, mHole.Position) < SAME && glm::distance(hole.Size, mHole.Size) < SAME) return;
    mHole = hole;
    MarkMesh();
}

Rect HollowOutMask::FindHole() const
{
    if (mTarget == Ref<RectTransform>()) return {};
    // A target that is gone makes the hole as large as the mask, so nothing is drawn. One never
    // set gives an empty hole, and the mask is whole.
    if (!mTarget) return Rect().Rect();
    const Camera *camera = Engine::Canvas::CameraAt(mTarget->Owner());
    // Gathers the upright box around all corners, so a turned target gets a hole larger than
    // itself.
    Vector2 min(INFINITY), max(-INFINITY), place;
    for (const Vector3 &corner : mTarget->Corners())
    {
        if (!Sight::PlaceIn(Rect(), corner, camera, place)) return {};
        min = glm::min(min, place);
        max = glm::max(max, place);
    }
    return {min, max - min};
}

void HollowOutMask::Fill(UIMesh &aMesh)
{
    const Engine::Rect &rect = Rect().Rect();
    const Vector2 low = rect.Position, high = rect.Max();
    // Keeps the hole within the mask: if that ends at x = 960, a hole from 900 to 1000 becomes one
    // from 900 to 960.
    const Vector2 min = glm::clamp(mHole.Position, low, high), max = glm::clamp(mHole.Max(), low, high);
    // Around the mask, and then around the hole.
    for (const Vector2 &corner :
         {low, {low.x, high.y}, high, {high.x, low.y}, min, {min.x, max.y}, max, {max.x, min.y}})
        aMesh.Vertices().push_back({.Position{corner, 0}, .Color = ToPixel(Color())});
    for (uint32_t side = 0; side < 4; ++side)
    {
        // Corners 0 to 3 are the mask's, 4 to 7 the hole's in the same order. Side 0 gives the
        // triangles 0, 1, 5 and 0, 5, 4; side 3 wraps round to 0.
        const uint32_t next = (side + 1) % 4;
        aMesh.AddTriangle(side, next, next + 4);
        aMesh.AddTriangle(side, next + 4, side + 4);
    }
}

bool HollowOutMask::LetsThrough(const Vector2 &aScreenPoint, const Camera *) const
{
    // A city that has been set goes before the current one.
    const MainCityDrag *city = mainCity ? mainCity.Get() : MainCityDrag::Current();
    if (city && city->IsDragging()) return false;
    if (mTarget == Ref<RectTransform>()) return true;
    return mTarget && !ScreenPoint::IsIn(*mTarget, aScreenPoint, Engine::Canvas::CameraAt(mTarget->Owner()));
}
