/*
 * Gives a capsule as the line between the centers of its round ends, with their radius.
 */
#include "engine/physics/FlatCapsule.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<FlatCapsule, FlatCollider>("Engine.FlatCapsule").Property<&FlatCapsule::Size, &FlatCapsule::SetSize>();

FlatOutline FlatCapsule::Outline(const FlatPlacement &aPlacement) const
{
    const Vector2 &center = aPlacement[2];
    const Vector2 across = aPlacement[0] * mSize.x * 0.5f, up = aPlacement[1] * mSize.y * 0.5f;
    const Vector2 &longer = glm::length(up) > glm::length(across) ? up : across;
    const float length = glm::length(longer), radius = std::min(glm::length(up), glm::length(across));
    // As wide as long, or without any size, it is a circle; this also avoids 0 / 0 below.
    if (!(length > radius)) return {{center}, radius};
    // Half lengths of 1 and 0.5 put the ends 0.5 out, and the radius reaches 1.
    const Vector2 end = longer * (1 - radius / length);
    return {{center - end, center + end}, radius};
}
}
