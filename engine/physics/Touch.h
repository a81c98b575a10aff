#pragma once

#include "engine/core/Maths.h"

#include <optional>

namespace Engine
{
/// Where a ray comes onto a shape from outside, in the shape's own space.
struct Touch
{
    /// In lengths of the ray's direction.
    float Distance = 0;
    /// Of any length.
    Vector3 Normal{};
    /// The triangle of a mesh, otherwise -1.
    int32_t Face = -1;
    Vector2 TextureCoordinate{};
};

std::optional<Touch> TouchBox(const Ray &aRay, const Bounds &aBox);

/// The shape is all that is no farther than the radius from a line through the origin, which goes from -aHalf to aHalf:
/// a sphere where that has no length, otherwise a capsule.
std::optional<Touch> TouchRound(const Ray &aRay, const Vector3 &aHalf, float aRadius);
}
