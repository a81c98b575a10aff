/*
 * A rectangle given by its full width and height, 1 by 1 at first; setting another size has its
 * shape made again.
 */
#pragma once

#include "engine/physics/FlatCollider.h"

namespace Engine
{
class FlatBox : public FlatCollider
{
public:
    const Vector2 &Center() const { return mCenter; }
    void SetCenter(const Vector2 &aCenter) { Store(mCenter, aCenter); }
    const Vector2 &Size() const { return mSize; }
    void SetSize(const Vector2 &aSize) { Store(mSize, aSize); }

    FlatOutline Outline(const FlatPlacement &aPlacement) const override;

private:
    Vector2 mCenter{0, 0};
    Vector2 mSize{1, 1};
};
}
