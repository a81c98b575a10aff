#pragma once

#include "engine/physics/FlatCollider.h"

namespace Engine
{
/// It stays round under any scale, as large as the longer axis makes it.
class FlatCircle : public FlatCollider
{
public:
    float Radius() const { return mRadius; }
    void SetRadius(float aRadius) { Store(mRadius, aRadius); }

    FlatOutline Outline(const FlatPlacement &aPlacement) const override;

private:
    float mRadius = 0.5f;
};
}
