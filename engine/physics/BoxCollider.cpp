/*
 * Answers rays, bounds and convex parts for a box from its middle and size, all in the object's
 * space.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<BoxCollider, Collider>("Engine.BoxCollider")
                                    .Property<&BoxCollider::Center, &BoxCollider::SetCenter>()
                                    .Property<&BoxCollider::Size, &BoxCollider::SetSize>();

std::optional<Touch> BoxCollider::Meet(const Ray &aRay) const { return TouchBox(aRay, Extent()); }

// A negative size mirrors the box, but its bounds must not be negative.
Bounds BoxCollider::Extent() const { return {mCenter, glm::abs(mSize) * 0.5f}; }

void BoxCollider::Visit(const Bounds &, const std::function<void(const Solid &)> &aVisit) const
{
    Solid solid;
    // Each bit picks a side on one axis: corner 5 is +x, -y, +z.
    for (int corner = 0; corner < 8; ++corner)
        solid.Corners.push_back(mCenter + mSize * (Vector3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f));
    aVisit(solid);
}
}
