/*
 * Measures a convex solid in the world against an upright line: how far apart they are, or how to
 * part them. The constructor moves the corners into the world and sorts the rounding into an even
 * one, added at the end, and a stretched one, which Farthest includes. GapTo asks Farthest for
 * ever better points and lets the Simplex keep those that span the nearest place, until no nearer
 * one turns up. Where the line crosses the solid GapTo has no normal to give; WayOut instead
 * compares the depths along a few fixed directions.
 */
#include "engine/physics/Solid.h"

#include <algorithm>
#include <glm/gtx/norm.hpp>
#include <limits>

namespace Engine
{
using glm::dvec3;

namespace
{
/// Up to four points, of which those are kept that span the place nearest to the origin.
class Simplex
{
public:
    struct Corner
    {
        dvec3 Place;   // from a point of the solid to one of the line
        dvec3 OnSolid; // that point
    };

    bool Has(const dvec3 &aPlace) const
    {
        return std::any_of(mCorners.begin(), mCorners.begin() + mCount,
                           [&](const Corner &aCorner) { return aCorner.Place == aPlace; });
    }

    /// Adds a corner, and finds the nearest place anew. False if the origin lies within.
    bool Add(const Corner &aCorner)
    {
        mCorners[size_t(mCount++)] = aCorner;
        // It lies within one of all the points, edges and sides, and there just above or below the origin.
        double least = std::numeric_limits<double>::infinity();
        unsigned chosen = 0;
        std::array<double, 4> shares{};
        // Each bit stands for a corner: with three corners this runs from 1 to 7, and 5 means the
        // first and the third.
        for (unsigned corners = 1; corners < 1u << mCount; ++corners)
        {
            std::array<double, 4> found{};
            if (!Project(corners, found)) continue;
            dvec3 place{};
            for (size_t i = 0; i < 4; ++i) place += mCorners[i].Place * found[i];
            const double distance = glm::length2(place);
            // A choice comes before all larger ones that contain it, so at equal distance the
            // fewest corners win.
            if (distance >= least) continue;
            least = distance;
            chosen = corners;
            shares = found;
        }
        // All four bits are set: the origin is inside the tetrahedron, not on its surface.
        if (chosen == 15) return false;

        int kept = 0;
        Nearest = {};
        for (size_t i = 0; i < 4; ++i)
        {
            if (!(chosen >> i & 1)) continue;
            Nearest.Place += mCorners[i].Place * shares[i];
            Nearest.OnSolid += mCorners[i].OnSolid * shares[i];
            // Closes the gaps in place; kept never passes i, so no corner is overwritten before it
            // is read.
            mCorners[size_t(kept++)] = mCorners[i];
        }
        mCount = kept;
        return true;
    }

    Corner Nearest{};

private:
    /// How much each of the chosen corners has of the place that is nearest to the origin on the line or plane through
    /// them. False if that lies outside of them.
    bool Project(unsigned aChosen, std::array<double, 4> &aShares) const
    {
        // Unused places stay 0 and lead to the first corner, so the differences below can be
        // formed for any count.
        std::array<size_t, 4> chosen{};
        size_t count = 0;
        for (size_t i = 0; i < 4; ++i)
            if (aChosen >> i & 1) chosen[count++] = i;
        const dvec3 &first = mCorners[chosen[0]].Place;
        const dvec3 one = mCorners[chosen[1]].Place - first, two = mCorners[chosen[2]].Place - first,
                    three = mCorners[chosen[3]].Place - first;
        double shares[4] = {1, 0, 0, 0};
        // With first at (-1, 1, 0) and one as (4, 0, 0), this gives 4 / 16 = 0.25, so the shares
        // are 0.75 and 0.25 and the place is (0, 1, 0).
        if (count == 2) shares[1] = -glm::dot(first, one) / glm::length2(one);
        if (count == 3)
        {
            const dvec3 normal = glm::cross(one, two);
            const double area = glm::length2(normal);
            // Each share is the signed area of the triangle opposite its corner, as a part of the
            // whole; with four corners, volumes do the same.
            shares[1] = -glm::dot(glm::cross(first, two), normal) / area;
            shares[2] = -glm::dot(glm::cross(one, first), normal) / area;
        }
        if (count == 4)
        {
            const double volume = glm::dot(one, glm::cross(two, three));
            shares[1] = -glm::dot(first, glm::cross(two, three)) / volume;
            shares[2] = -glm::dot(one, glm::cross(first, three)) / volume;
            shares[3] = -glm::dot(one, glm::cross(two, first)) / volume;
        }
        shares[0] = 1 - shares[1] - shares[2] - shares[3];
        for (size_t i = 0; i < count; ++i)
        {
            // A share of exactly 0 is refused as well, since the choice without that corner gives
            // the same place.
            if (!(shares[i] > 0)) return false; // also where they have no extent
            aShares[chosen[i]] = shares[i];
        }
        return true;
    }

    std::array<Corner, 4> mCorners{};
    int mCount = 0;
};
}

// The solid needs one to eight corners: the array holds eight, and the searches start from the
// first.
PlacedSolid::PlacedSolid(const Solid &aSolid, const Matrix &aToWorld) : mCount(aSolid.Corners.size())
{
    for (size_t i = 0; i < mCount; ++i) mCorners[i] = glm::dmat4(aToWorld) * glm::dvec4(aSolid.Corners[i], 1);
    const glm::dmat3 axes(aToWorld);
    // Cross products of the axes stay square to the sides even when the matrix skews them. A
    // triangle has its own plane's normal instead of the first.
    mAcross = {glm::cross(axes[1], axes[2]), glm::cross(axes[2], axes[0]), glm::cross(axes[0], axes[1])};
    if (mCount == 3) mAcross[0] = glm::cross(mCorners[1] - mCorners[0], mCorners[2] - mCorners[0]);
    if (!(aSolid.Radius > 0)) return;

    const double scale = glm::length(axes[0]);
    // Zero if the axes are square to each other and equally long. Lengths 2, 2, 2 pass, and a
    // radius of 0.5 becomes 1; with 2, 2, 3 the last entry is 9 / 4 - 1 = 1.25, so the ball is
    // stretched.
    const glm::dmat3 square = glm::transpose(axes) * axes / (scale * scale) - glm::dmat3(1.0);
    const bool isBall = glm::length2(square[0]) + glm::length2(square[1]) + glm::length2(square[2]) < 1e-6;
    if (isBall) mRounding = aSolid.Radius * scale;
    else mRound = axes * double(aSolid.Radius);
}

// Leaves mRounding out, so callers add it themselves. For a stretched ball, the direction is taken
// back to the round one, brought to length 1 there, and stretched again.
dvec3 PlacedSolid::Farthest(const dvec3 &aDirection) const
{
    size_t farthest = 0;
    for (size_t i = 1; i < mCount; ++i)
        if (glm::dot(mCorners[i] - mCorners[farthest], aDirection) > 0) farthest = i;
    const dvec3 inBall = aDirection * mRound; // seen from the ball's own space
    const double length = glm::length(inBall);
    return length > 0 ? mCorners[farthest] + mRound * (inBall / length) : mCorners[farthest];
}

Gap PlacedSolid::GapTo(const dvec3 &aMiddle, double aHalf) const
{
    Simplex simplex;
    dvec3 way = aMiddle - mCorners[0];
    double length = glm::length(way);
    bool isFirst = true;
    for (int i = 0; i < 64 && length > 1e-9; ++i)
    {
        const dvec3 onSolid = Farthest(way);
        // The line's end that lies farthest back along the way, less the solid's farthest point:
        // no difference between the two lies further back.
        const dvec3 place = aMiddle + dvec3(0, way.y > 0 ? -aHalf : aHalf, 0) - onSolid;
        // A lower bound for the distance. Once the length found is almost down to it, or a corner
        // comes back, more turns gain nothing. The first turn may not stop, as the simplex has no
        // nearest place yet.
        const double atLeast = glm::dot(way, place) / length;
        if (!isFirst && (length - atLeast < 1e-7 * (1 + length) || simplex.Has(place))) break;
        isFirst = false;
        if (!simplex.Add({place, onSolid})) return {};
        way = simplex.Nearest.Place;
        length = glm::length(way);
    }
    if (!(length > 1e-9)) return {};
    const dvec3 normal = way / length;
    // Negative if the line is outside the corners but within the rounding: a length of 0.3 with a
    // rounding of 0.5 gives -0.2, still with a normal.
    return {length - mRounding, normal, simplex.Nearest.OnSolid + normal * mRounding};
}

dvec3 PlacedSolid::WayOut(const dvec3 &aMiddle, double aHalf, double aRadius) const
{
    dvec3 shortest{};
    double least = std::numeric_limits<double>::infinity();
    const auto look = [&](const dvec3 &aDirection)
    {
        const double length = glm::length(aDirection);
        if (!(length > 0)) return;
        const dvec3 direction = aDirection / length;
        // How far the line must go this way until it is clear by the radius. If the top is 1 above
        // the middle, with a half of 0.5 and a radius of 0.25, going up takes 1.75 but costs
        // 0.875, and so beats going 1 sideways.
        const double depth =
            glm::dot(Farthest(direction) - aMiddle, direction) + mRounding + std::abs(direction.y) * aHalf + aRadius;
        const double cost = direction.y > 0.5 ? depth / 2 : depth;
        if (cost >= least) return;
        least = cost;
        shortest = direction * depth;
    };
    // Looked at first, so there is a result even if the other directions have no length, and up
    // wins a tie.
    look({0, 1, 0});
    for (const dvec3 &across : mAcross)
    {
        look(across);
        look(-across);
    }
    return shortest;
}
}
