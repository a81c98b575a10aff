/*
 * Puts one-colour copies of a mesh in front of its vertices in the list, so that the original
 * comes last. The setters just store a value and mark the mesh; the work is done in `Change`,
 * which chooses the offsets and passes them to `PutBehind`. An outline is a shadow with other
 * offsets, or with a single wider copy where the mesh has distances.
 */
#include "engine/ui/Shadow.h"

#include "engine/core/Describe.h"
#include "engine/ui/Label.h"

namespace Engine
{
static const auto shadow = Describe<Shadow, MeshEffect>("Engine.Shadow")
                               .Property<&Shadow::Color, &Shadow::SetColor>()
                               .Property<&Shadow::Offset, &Shadow::SetOffset>();
static const auto outline = Describe<Outline, Shadow>("Engine.Outline");

void Shadow::SetColor(const Engine::Color &aColor)
{
    if (Store(mColor, aColor)) MarkMesh();
}

void Shadow::SetOffset(const Vector2 &aOffset)
{
    if (Store(mOffset, aOffset)) MarkMesh();
}

void Shadow::Change(UIMesh &aMesh, bool) { PutBehind(aMesh, {&mOffset, 1}); }

void Shadow::PutBehind(UIMesh &aMesh, std::span<const Vector2> aOffsets, float aWider) const
{
    // Empties the mesh first: the copies have to be written before the original, which `front`
    // holds meanwhile.
    UIMesh front = std::exchange(aMesh, {});
    aMesh.Vertices().reserve(front.Vertices().size() * (aOffsets.size() + 1));
    const Pixel color = ToPixel(mColor);
    const auto add = [&](const Vector2 *aOffset)
    {
        // The indices of `front` count from its own start. With 100 vertices, the second pass adds
        // 100 to each.
        const auto first = uint32_t(aMesh.Vertices().size());
        const std::vector<Vertex> &vertices = front.Vertices();
        const auto corner = [&](size_t aNumber)
        {
            Vertex vertex = vertices[aNumber];
            if (!aOffset) return vertex;
            vertex.Position += Vector3(*aOffset, 0);
            // Both alphas count, so a graphic that fades takes its shadow along: 128 and 128 give
            // 64.
            vertex.Color = {color.r, color.g, color.b, uint8_t(color.a * vertex.Color.a / 255)};
            // Beyond what is told around a letter, all is as far away: that would fill its whole quad.
            constexpr float FURTHEST = 0.08f;
            if (aWider > 0) vertex.Extra.x = std::max(vertex.Extra.x - aWider, FURTHEST);
            return vertex;
        };
        for (size_t i = 0; i < front.QuadVertices(); i += 4)
            aMesh.AddQuad({corner(i), corner(i + 1), corner(i + 2), corner(i + 3)});
        for (size_t i = front.QuadVertices(); i < vertices.size(); ++i) aMesh.Vertices().push_back(corner(i));
        const std::vector<uint32_t> &indices = front.Indices();
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
            aMesh.AddTriangle(first + indices[i], first + indices[i + 1], first + indices[i + 2]);
    };
    for (const Vector2 &offset : aOffsets) add(&offset);
    // Has to come before the original is added. That may begin with copies of an earlier effect,
    // which stay copies: 8 vertices with 4 copies and one offset give 8 + 4 = 12 of 16.
    aMesh.SetCopies(aMesh.Vertices().size() + front.Copies());
    add(nullptr);
}

void Outline::Change(UIMesh &aMesh, bool aHasDistances)
{
    const Vector2 offset = glm::abs(Offset());
    if (aHasDistances)
    {
        const auto *label = Owner().Get<Label>();
        const float width = Letters::ToDistance(std::max(offset.x, offset.y), label ? label->Size() : 1);
        PutBehind(aMesh, std::array{Vector2(0)}, width);
        return;
    }
    // Brings the diagonal copies about as far out as the straight ones: (1, 1) becomes (0.7, 0.7),
    // whose length is 0.99.
    const float slant = 0.7f;
    PutBehind(aMesh, std::array{Vector2(offset.x, 0), Vector2(-offset.x, 0), Vector2(0, offset.y),
                                Vector2(0, -offset.y), offset * slant, -offset * slant, offset * Vector2(slant, -slant),
                                offset * Vector2(-slant, slant)});
}
}
