#pragma once

#include "engine/physics/FlatCollider.h"

namespace Engine
{
/// It stays round under any scale, as large as the longer axis makes it.
class FlatCircle : public FlatCollider
{
public:
    const Vector2 &Center() const { return mCenter; }
    void SetCenter(const Vector2 &aCenter) { Store(mCenter, aCenter); }
    float Radius() const { return mRadius; }
    void SetRadius(float aRadius) { Store(mRadius, aRadius); }

    FlatOutline Outline(const FlatPlacement &aPlacement) const override;

private:
    Vector2 mCenter{0, 0};
    float mRadius = 0.5f;
};
}
