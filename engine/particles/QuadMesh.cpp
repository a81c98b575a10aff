/*
 * Turns quads into a mesh of triangles, with four vertices of its own for each quad and colours
 * from bytes to 0 to 1.
 */
#include "engine/particles/QuadMesh.h"

namespace Engine
{
void SetQuads(Mesh &aMesh, std::span<const Quad> aQuads, const Matrix &aWay)
{
    std::vector<MeshVertex> vertices;
    Mesh::Indices indices;
    vertices.reserve(aQuads.size() * 4);
    indices.reserve(aQuads.size() * 6);
    for (const Quad &quad : aQuads)
    {
        const auto first = uint32_t(vertices.size());
        // Two triangles share the diagonal from 0 to 2: the second quad gives 4, 5, 6 and 6, 7, 4.
        for (const uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
        for (const Vertex &vertex : quad)
            vertices.push_back({.Position = Vector3(aWay * Vector4(vertex.Position, 1)),
                                .Color = Vector4(vertex.Color) / 255.0f,
                                .Uv = vertex.Uv});
    }
    aMesh.Set(std::move(vertices), {std::move(indices)});
}
}
