#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{
/// A cylinder with round ends, upright in its object's space.
class CapsuleCollider : public Collider
{
public:
    const Vector3 &Center() const { return mCenter; }
    void SetCenter(const Vector3 &aCenter) { Store(mCenter, aCenter); }
    float Radius() const { return mRadius; }
    void SetRadius(float aRadius) { Store(mRadius, aRadius); }
    /// With both ends; a sphere remains where it is less than they need.
    float Height() const { return mHeight; }
    void SetHeight(float aHeight) { Store(mHeight, aHeight); }

    std::optional<Touch> Meet(const Ray &aRay) const override;
    Bounds Extent() const override;
    void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const override;

private:
    /// From the middle to where the upper end begins.
    Vector3 Half() const;

    Vector3 mCenter{0, 0, 0};
    float mRadius = 0.5f;
    float mHeight = 2;
};
}
