/*
 * Holds a sphere's centre and radius in the object's own space, and answers rays, bounds and
 * visits from these two.
 */
#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{
class SphereCollider : public Collider
{
public:
    const Vector3 &Center() const { return mCenter; }
    void SetCenter(const Vector3 &aCenter) { Store(mCenter, aCenter); }
    float Radius() const { return mRadius; }
    /* May be negative; the shape then has the size of its absolute value. */
    void SetRadius(float aRadius) { Store(mRadius, aRadius); }

    std::optional<Touch> Meet(const Ray &aRay) const override;
    Bounds Extent() const override;
    void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const override;

private:
    Vector3 mCenter{0, 0, 0};
    float mRadius = 0.5f;
};
}
