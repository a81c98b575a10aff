#pragma once

#include "engine/core/Maths.h"

#include <array>
#include <vector>

namespace Engine
{
/// A convex part of a collider: all that is no farther than the radius from what the corners hold between them.
struct Solid
{
    std::vector<Vector3> Corners; // up to eight
    float Radius = 0;
};

/// The room between a solid and an upright line.
struct Gap
{
    double Distance = 0;
    /// Out of the solid, of length 1; zero if they cross.
    glm::dvec3 Normal{};
    /// The solid's point that is nearest to the line.
    glm::dvec3 Point{};
};

/// A solid where it stands in the world. Reckons in doubles, as bodies that slide along things go by small differences.
class PlacedSolid
{
public:
    PlacedSolid(const Solid &aSolid, const Matrix &aToWorld);

    /// To the line that reaches aHalf up and down from its middle.
    Gap GapTo(const glm::dvec3 &aMiddle, double aHalf) const;
    /// The shortest way that takes the line out, and a radius beyond. Ways up count half, as there is mostly room.
    glm::dvec3 WayOut(const glm::dvec3 &aMiddle, double aHalf, double aRadius) const;

private:
    /// What lies farthest in a direction.
    glm::dvec3 Farthest(const glm::dvec3 &aDirection) const;

    std::array<glm::dvec3, 8> mCorners;
    size_t mCount;
    double mRounding = 0;              // outside of the corners, where that is the same all round
    glm::dmat3 mRound{0.0};            // otherwise from a ball to what stretching has made of it
    std::array<glm::dvec3, 3> mAcross; // directions to its sides
};
}
