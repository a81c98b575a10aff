/*
 * Treats the sphere as a round shape whose inner line has no length, or as a solid with a single
 * corner.
 */
#include "engine/physics/SphereCollider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<SphereCollider, Collider>("Engine.SphereCollider")
                                    .Property<&SphereCollider::Center, &SphereCollider::SetCenter>()
                                    .Property<&SphereCollider::Radius, &SphereCollider::SetRadius>();

std::optional<Touch> SphereCollider::Meet(const Ray &aRay) const
{
    // Moves the ray instead of the sphere, as TouchRound expects the shape around the origin. It
    // only squares the radius, so the sign does not matter.
    return TouchRound({aRay.Origin - mCenter, aRay.Direction}, Vector3(0), mRadius);
}

Bounds SphereCollider::Extent() const { return {mCenter, Vector3(std::abs(mRadius))}; }

void SphereCollider::Visit(const Bounds &, const std::function<void(const Solid &)> &aVisit) const
{
    aVisit({{mCenter}, std::abs(mRadius)});
}
}
