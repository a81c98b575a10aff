/*
 * Cuts convex polygons to a window, kept as four planes that give 0 or more for points inside.
 * Tests for whole shapes and boxes let callers avoid the cutting, which takes one plane after the
 * other and splits what is left into quads.
 */
#include "engine/render/Crop.h"

#include <algorithm>

namespace Engine
{
namespace
{
float Reach(const Vector4 &aEdge, const Vector3 &aPoint) { return glm::dot(Vector3(aEdge), aPoint) + aEdge.w; }

Vertex Between(const Vertex &aFrom, const Vertex &aTo, float aPart)
{
    // The 0.5 rounds to the nearest whole number, where the conversion alone would cut off.
    return {glm::mix(aFrom.Position, aTo.Position, aPart),
            Pixel(glm::mix(Vector4(aFrom.Color), Vector4(aTo.Color), aPart) + 0.5f), glm::mix(aFrom.Uv, aTo.Uv, aPart),
            glm::mix(aFrom.Extra, aTo.Extra, aPart)};
}

void CutAlong(std::vector<Vertex> &aCorners, const Vector4 &aEdge)
{
    static std::vector<Vertex> rest;
    rest.clear();
    for (size_t i = 0; i < aCorners.size(); ++i)
    {
        const Vertex &from = aCorners[i], &to = aCorners[(i + 1) % aCorners.size()];
        const float left = Reach(aEdge, from.Position), right = Reach(aEdge, to.Position);
        if (left >= 0) rest.push_back(from);
        // A corner right on the edge is kept above and needs no second one here. With reaches of 3
        // and -1, the cut lies at 3 / 4 of the way.
        if ((left > 0 && right < 0) || (left < 0 && right > 0))
            rest.push_back(Between(from, to, left / (left - right)));
    }
    aCorners.swap(rest);
}
}

Crop::Crop(const Vector2 &aMin, const Vector2 &aMax, const Matrix &aWay)
{
    // A row of the matrix, as its product with a point gives that point's coordinate in the
    // window's space.
    const auto axis = [&](int aRow) { return Vector4(aWay[0][aRow], aWay[1][aRow], aWay[2][aRow], aWay[3][aRow]); };
    const Vector4 x = axis(0), y = axis(1), one(0, 0, 0, 1);
    mEdges = {x - one * aMin.x, one * aMax.x - x, y - one * aMin.y, one * aMax.y - y};
}

bool Crop::Has(std::span<const Vertex> aCorners) const
{
    return std::ranges::all_of(aCorners,
                               [this](const Vertex &aCorner) {
                                   return std::ranges::all_of(mEdges, [&](const Vector4 &aEdge)
                                                              { return Reach(aEdge, aCorner.Position) >= 0; });
                               });
}

bool Crop::Sees(const Bounds &aBounds) const
{
    // Adds the reach of the box's farthest corner to that of its center. Each edge is tested
    // alone, so a box outside near a corner of the window may pass.
    return std::ranges::all_of(
        mEdges, [&](const Vector4 &aEdge)
        { return Reach(aEdge, aBounds.Center) + glm::dot(glm::abs(Vector3(aEdge)), aBounds.Extents) > 0; });
}

std::span<const Quad> Crop::Cut(std::span<const Vertex> aCorners) const
{
    static std::vector<Vertex> polygon;
    static std::vector<Quad> quads;
    polygon.assign(aCorners.begin(), aCorners.end());
    for (const Vector4 &edge : mEdges) CutAlong(polygon, edge);
    quads.clear();
    // A fan around corner 0, two triangles a quad: five corners give 0 1 2 3 and 0 3 4 4. Fewer
    // than three give nothing.
    for (size_t i = 2; i < polygon.size(); i += 2)
        quads.push_back({polygon[0], polygon[i - 1], polygon[i], polygon[std::min(i + 1, polygon.size() - 1)]});
    return quads;
}
}
