/*
 * Gives a box as a polygon with four corners, each carried over by the placement, so it can turn,
 * stretch and shear.
 */
#include "engine/physics/FlatBox.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<FlatBox, FlatCollider>("Engine.FlatBox").Property<&FlatBox::Size, &FlatBox::SetSize>();

FlatOutline FlatBox::Outline(const FlatPlacement &aPlacement) const
{
    const Vector2 half = mSize * 0.5f;
    FlatOutline outline;
    // Counterclockwise from the lower left; a mirroring placement reverses that, and Parts() turns
    // it back.
    for (const Vector2 &corner : {-half, Vector2(half.x, -half.y), half, Vector2(-half.x, half.y)})
        outline.Corners.push_back(aPlacement * Vector3(corner, 1));
    return outline;
}
}
