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

void VerticalGradient::Change(UIMesh &aMesh, bool aHasDistances)
{
    const Vector4 top(ToPixel(mTop)), bottom(ToPixel(mBottom));
    const auto paint = [&](std::span<Vertex> aVertices)
    {
        const auto [low, high] =
            std::ranges::minmax(aVertices, {}, [](const Vertex &aVertex) { return aVertex.Position.y; });
        const float height = high.Position.y - low.Position.y;
        if (height <= 0) return; // a tag, or a blank
        // Distances are told from some way outside the letter.
        const float outside =
            aHasDistances ? Letters::DISTANCE_REACH / ((high.Uv.y - low.Uv.y) * float(Font::Sheet()->Height())) : 0;
        for (Vertex &vertex : aVertices)
        {
            const float part = ((vertex.Position.y - low.Position.y) / height - outside) / (1 - 2 * outside);
            const Vector4 color = glm::clamp(glm::mix(bottom, top, part), 0.0f, 255.0f);
            vertex.Color = Times(vertex.Color, Pixel(color + 0.5f));
        }
    };
    const auto *label = Owner().Get<Label>();
    if (!label && !aMesh.Vertices.empty()) paint(aMesh.Vertices);
    if (!label) return;
    const std::span<Vertex> letters = label->LettersIn(aMesh); // shadows keep their colour
    for (size_t i = 0; i < letters.size(); i += 4) paint(letters.subspan(i, 4));
}
}
