#pragma once

#include "engine/core/Maths.h"

#include <glm/mat3x2.hpp>
#include <vector>

namespace Engine
{
/// How one space of the plane lies in another: multiply it by (x, y, 1).
using FlatPlacement = glm::mat3x2;

/// What a flat collider covers: all that is no farther than the radius from the point, line or polygon which its
/// corners make. Polygons have no radius.
struct FlatOutline
{
    std::vector<Vector2> Corners;
    float Radius = 0;

    /// A polygon as convex parts of at most eight corners, which go counterclockwise. One that crosses itself comes out
    /// somehow, and one without an extent as nothing.
    std::vector<std::vector<Vector2>> Parts() const;
};
}
