#pragma once

#include "engine/physics/FlatCollider.h"

namespace Engine
{
/// A box whose shorter sides are half circles. It keeps those under any scale.
class FlatCapsule : public FlatCollider
{
public:
    const Vector2 &Size() const { return mSize; }
    void SetSize(const Vector2 &aSize) { Store(mSize, aSize); }

    FlatOutline Outline(const FlatPlacement &aPlacement) const override;

private:
    Vector2 mSize{1, 2};
};
}
