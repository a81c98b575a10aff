/*
 * Multiplies the colours of vertices by a blend from bottom to top, chosen by their height.
 * `Change` leaves out the copies of shadows. Where the mesh has distances, `CutAtEdges` first
 * splits each quad into three, one above the other, so that the blend runs only between the edges
 * of the letter. Then each letter of a label, or else the whole graphic, is painted by itself.
 */
#include "engine/ui/VerticalGradient.h"

#include "engine/core/Describe.h"
#include "engine/ui/Label.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<VerticalGradient, MeshEffect>("Engine.VerticalGradient")
                                    .Property<&VerticalGradient::Top, &VerticalGradient::SetTop>()
                                    .Property<&VerticalGradient::Bottom, &VerticalGradient::SetBottom>();

void VerticalGradient::SetTop(const Color &aColor)
{
    if (Store(mTop, aColor)) MarkMesh();
}

void VerticalGradient::SetBottom(const Color &aColor)
{
    if (Store(mBottom, aColor)) MarkMesh();
}

namespace
{
/// Distances are told from some way outside the letter: so much of its height.
float Outside(const Vertex &aLow, const Vertex &aHigh)
{
    const float texels = (aHigh.Uv.y - aLow.Uv.y) * float(Font::Sheet()->Height());
    return texels > 0 ? Letters::DISTANCE_REACH / texels : 0;
}

constexpr size_t PARTS = 3;

/// Outside, colours stay as they are at the letter's edge. That takes parts of their own, above and below.
std::vector<Quad> CutAtEdges(std::span<const Vertex> aLetters)
{
    std::vector<Quad> parts;
    parts.reserve(aLetters.size() / 4 * PARTS);
    for (size_t i = 0; i + 4 <= aLetters.size(); i += 4)
    {
        const Vertex *corners = &aLetters[i];
        // If a tenth of the height is outside, the cuts are at 0, 0.1, 0.9 and 1.
        const float outside = Outside(corners[3], corners[0]), ends[PARTS + 1] = {0, outside, 1 - outside, 1};
        const auto between = [&](int aLow, int aHigh, float aPart)
        {
            // Only position and texture place are blended; all else comes from the lower corner.
            Vertex vertex = corners[aLow];
            vertex.Position = glm::mix(vertex.Position, corners[aHigh].Position, aPart);
            vertex.Uv = glm::mix(vertex.Uv, corners[aHigh].Uv, aPart);
            return vertex;
        };
        for (size_t part = 0; part < PARTS; ++part)
            parts.push_back({between(3, 0, ends[part + 1]), between(2, 1, ends[part + 1]), between(2, 1, ends[part]),
                             between(3, 0, ends[part])});
    }
    return parts;
}
}

void VerticalGradient::Change(UIMesh &aMesh, bool aHasDistances)
{
    const Vector4 top(ToPixel(mTop)), bottom(ToPixel(mBottom));
    const auto paint = [&](std::span<Vertex> aVertices)
    {
        const auto [low, high] =
            std::ranges::minmax(aVertices, {}, [](const Vertex &aVertex) { return aVertex.Position.y; });
        const float height = high.Position.y - low.Position.y;
        if (height <= 0) return;
        const float outside = aHasDistances ? Outside(low, high) : 0;
        for (Vertex &vertex : aVertices)
        {
            // Stretches the part between the edges to 0 to 1: with 0.1 outside, 0.1 gives 0 and
            // 0.9 gives 1. The lowest vertices get -0.125, which is clamped to the bottom colour.
            const float part = ((vertex.Position.y - low.Position.y) / height - outside) / (1 - 2 * outside);
            const Vector4 color = glm::mix(bottom, top, glm::clamp(part, 0.0f, 1.0f));
            vertex.Color = Times(vertex.Color, Pixel(color + 0.5f));
        }
    };
    // Has to come before the span below is taken, since new quads can move the vertices.
    if (aHasDistances) aMesh.SetOwn(CutAtEdges(aMesh.Own()));
    const std::span<Vertex> own = aMesh.Own(); // without its shadows, which keep their colour
    // Three parts of four corners make a letter once it is cut. The step is 0 only if there are no
    // vertices, and then the loop doesn't run.
    const size_t step = !Owner().Get<Label>() ? own.size() : aHasDistances ? PARTS * 4 : 4;
    for (size_t i = 0; i < own.size(); i += step) paint(own.subspan(i, step));
}
}
