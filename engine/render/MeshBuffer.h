#pragma once

#include "engine/render/Vertex.h"

#include <span>

namespace Engine
{
/// Triangles that the graphics card keeps.
class MeshBuffer
{
public:
    MeshBuffer() = default;
    ~MeshBuffer();
    MeshBuffer(const MeshBuffer &) = delete;

    void Set(std::span<const Vertex> aVertices, std::span<const uint32_t> aIndices);
    /// Of quads alone, which share their indices from frame to frame.
    void SetQuads(std::span<const Quad> aQuads);
    void Use() const;

private:
    void Create();
    void SetVertices(std::span<const Vertex> aVertices);

    uint32_t mArray = 0, mVertices = 0, mIndices = 0;
    size_t mIndexedQuads = 0;
};
}
