/*
 * Treats a capsule as an upright line with a radius around it, from which ray test, bounds and
 * solid all follow.
 */
#include "engine/physics/CapsuleCollider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<CapsuleCollider, Collider>("Engine.CapsuleCollider")
                                    .Property<&CapsuleCollider::Center, &CapsuleCollider::SetCenter>()
                                    .Property<&CapsuleCollider::Radius, &CapsuleCollider::SetRadius>()
                                    .Property<&CapsuleCollider::Height, &CapsuleCollider::SetHeight>();

std::optional<Touch> CapsuleCollider::Meet(const Ray &aRay) const
{
    // Only the origin is shifted, so distances along the ray stay the same.
    return TouchRound({aRay.Origin - mCenter, aRay.Direction}, Half(), mRadius);
}

Bounds CapsuleCollider::Extent() const { return {mCenter, Half() + std::abs(mRadius)}; }

// Height 2 and radius 0.5 give 0.5; height 0.6 would give -0.2, so 0 leaves a sphere.
Vector3 CapsuleCollider::Half() const { return {0, std::max(mHeight / 2 - std::abs(mRadius), 0.0f), 0}; }

void CapsuleCollider::Visit(const Bounds &, const std::function<void(const Solid &)> &aVisit) const
{
    aVisit({{mCenter - Half(), mCenter + Half()}, std::abs(mRadius)});
}
}
