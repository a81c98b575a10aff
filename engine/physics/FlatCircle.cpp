/*
 * Gives a circle as one corner and a radius: 0.5 under a scale of (2, 3) becomes 1.5, and -0.5
 * does too.
 */
#include "engine/physics/FlatCircle.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<FlatCircle, FlatCollider>("Engine.FlatCircle").Property<&FlatCircle::Radius, &FlatCircle::SetRadius>();

FlatOutline FlatCircle::Outline(const FlatPlacement &aPlacement) const
{
    const float scale = std::max(glm::length(aPlacement[0]), glm::length(aPlacement[1]));
    return {{aPlacement[2]}, std::abs(mRadius) * scale};
}
}
