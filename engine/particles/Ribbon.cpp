/*
 * Lays quads between neighbouring points of a line, each sharing an edge with the next, so that n
 * points give n - 1 quads and a single one gives none.
 */
#include "engine/particles/Ribbon.h"

namespace Engine
{
void AddRibbon(std::span<const RibbonPoint> aPoints, const Eye &aEye, std::vector<Quad> &aQuads)
{
    Vector3 side(0); // where the line stands still, it stays as it was
    Vertex left, right;
    for (size_t i = 0; i < aPoints.size(); ++i)
    {
        const RibbonPoint &point = aPoints[i];
        const Vector3 before = i > 0 ? Unit(point.Position - aPoints[i - 1].Position) : Vector3(0);
        const Vector3 after = i + 1 < aPoints.size() ? Unit(aPoints[i + 1].Position - point.Position) : Vector3(0);
        // At a bend both directions count, at an end the one there is. Across that and the view,
        // the band shows its full width.
        const Vector3 across = Unit(glm::cross(before + after, aEye.Toward(point.Position)));
        if (across != Vector3(0)) side = across;
        const Vector3 half = side * (point.Width / 2);
        const Vertex nextLeft{point.Position - half, point.Color, {point.Along, 0}};
        const Vertex nextRight{point.Position + half, point.Color, {point.Along, 1}};
        if (i > 0) aQuads.push_back({left, right, nextRight, nextLeft});
        left = nextLeft;
        right = nextRight;
    }
}
}
