/*
 * Copies a mesh into the mesh of a page, with its colours turned into pixels and the triangles of
 * its parts joined.
 */
#pragma once

#include "engine/render/Mesh.h"
#include "engine/ui/UIMesh.h"

namespace Quillmark::Framework::UI
{
/// Each point is led through the matrix.
inline void AddMesh(Engine::UIMesh &aTo, const Engine::Mesh &aMesh, const Engine::Matrix &aWay)
{
    using namespace Engine;
    // The 1 makes the matrix's translation count.
    for (const MeshVertex &vertex : aMesh.Vertices())
        aTo.Vertices.push_back({Vector3(aWay * Vector4(vertex.Position, 1)),
                                ToPixel({vertex.Color.r, vertex.Color.g, vertex.Color.b, vertex.Color.a}), vertex.Uv});
    // Indices beyond the last full three are dropped: 7 give two triangles.
    for (const Mesh::Indices &part : aMesh.Parts())
        for (size_t i = 0; i + 2 < part.size(); i += 3) aTo.AddTriangle(part[i], part[i + 1], part[i + 2]);
}
}
