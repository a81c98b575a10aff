/*
 * Cuts a polygon into convex parts by clipping ears. Parts() first drops repeated neighbors and
 * makes the corners go counterclockwise, as the tests for ears and convexity need it. Then it cuts
 * off triangles until the rest is convex and small enough to be one part. Each round removes a
 * corner or ends the loop, so crossed polygons come to an end as well.
 */
#include "engine/physics/FlatOutline.h"

#include <algorithm>

namespace Engine
{
namespace
{
using Polygon = std::vector<Vector2>;

/// Twice the area of the triangle; above 0 if its corners go counterclockwise.
double Turn(const Vector2 &aFirst, const Vector2 &aSecond, const Vector2 &aThird)
{
    const glm::dvec2 one = glm::dvec2(aSecond) - glm::dvec2(aFirst), two = glm::dvec2(aThird) - glm::dvec2(aFirst);
    return one.x * two.y - one.y * two.x;
}

double TurnAt(const Polygon &aCorners, size_t aIndex)
{
    const size_t count = aCorners.size();
    return Turn(aCorners[(aIndex + count - 1) % count], aCorners[aIndex], aCorners[(aIndex + 1) % count]);
}

/// Whether the corner can be cut off without losing what belongs to others.
bool IsEar(const Polygon &aCorners, size_t aIndex)
{
    if (!(TurnAt(aCorners, aIndex) > 0)) return false;
    const size_t count = aCorners.size();
    const Vector2 &before = aCorners[(aIndex + count - 1) % count], &tip = aCorners[aIndex],
                  &after = aCorners[(aIndex + 1) % count];
    return std::ranges::none_of(aCorners,
                                [&](const Vector2 &aOther)
                                {
                                    // Corners in the same place as one of these three don't block
                                    // the ear; those on its edges do.
                                    return aOther != before && aOther != tip && aOther != after &&
                                           Turn(before, tip, aOther) >= 0 && Turn(tip, after, aOther) >= 0 &&
                                           Turn(after, before, aOther) >= 0;
                                });
}

/// Goes round once, and turns left all the way.
bool IsConvex(const Polygon &aCorners)
{
    // This fan finds what goes round twice: in a five-pointed star each corner turns left, but not
    // each of these triangles.
    for (size_t i = 1; i + 1 < aCorners.size(); ++i)
        if (!(Turn(aCorners[0], aCorners[i], aCorners[i + 1]) > 0)) return false;
    for (size_t i = 0; i < aCorners.size(); ++i)
        if (!(TurnAt(aCorners, i) > 0)) return false;
    return true;
}
}

std::vector<std::vector<Vector2>> FlatOutline::Parts() const
{
    constexpr size_t MOST = 8;
    Polygon rest = Corners;
    rest.erase(std::ranges::unique(rest).begin(), rest.end());
    double area = 0;
    // The signed triangles add up to twice the area, below 0 if clockwise.
    for (size_t i = 1; i + 1 < rest.size(); ++i) area += Turn(rest[0], rest[i], rest[i + 1]);
    if (area < 0) std::ranges::reverse(rest);

    std::vector<Polygon> parts;
    while (rest.size() >= 3)
    {
        // A convex polygon of 9 corners loses one triangle, and the other 8 go as one part.
        if (rest.size() <= MOST && IsConvex(rest))
        {
            parts.push_back(std::move(rest));
            break;
        }
        size_t ear = 0;
        while (ear < rest.size() && !IsEar(rest, ear)) ++ear;
        if (ear == rest.size()) // what is left has no extent, or crosses itself
            for (ear = 0; ear + 1 < rest.size() && TurnAt(rest, ear) < 0;) ++ear;
        if (const size_t count = rest.size(); TurnAt(rest, ear) > 0)
            parts.push_back({rest[(ear + count - 1) % count], rest[ear], rest[(ear + 1) % count]});
        rest.erase(rest.begin() + ptrdiff_t(ear));
    }
    return parts;
}
}
