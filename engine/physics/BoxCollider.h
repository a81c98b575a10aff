/*
 * A box-shaped collider, held as its middle and full edge lengths in the object's space.
 */
#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{
class BoxCollider : public Collider
{
public:
    const Vector3 &Center() const { return mCenter; }
    /* Goes through Store, so that an active collider is marked again with its new shape. */
    void SetCenter(const Vector3 &aCenter) { Store(mCenter, aCenter); }
    const Vector3 &Size() const { return mSize; }
    void SetSize(const Vector3 &aSize) { Store(mSize, aSize); }

    std::optional<Touch> Meet(const Ray &aRay) const override;
    Bounds Extent() const override;
    void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const override;

private:
    Vector3 mCenter{0, 0, 0};
    Vector3 mSize{1, 1, 1};
};
}
