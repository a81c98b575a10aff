#pragma once

#include "engine/render/MeshVertex.h"
#include "engine/render/Vertex.h"

#include <span>

namespace Engine
{
/// Triangles that the graphics card keeps. All of a buffer's life, its vertices are of one kind.
class MeshBuffer
{
public:
    MeshBuffer() = default;
    ~MeshBuffer();
    MeshBuffer(const MeshBuffer &) = delete;

    void Set(std::span<const Vertex> aVertices, std::span<const uint32_t> aIndices);
    void Set(std::span<const MeshVertex> aVertices, std::span<const uint32_t> aIndices);
    /// Those of another buffer, as bones have them now.
    void SetPose(const MeshBuffer &aMesh, std::span<const PosedVertex> aVertices);
    /// Of quads alone, which share their indices from frame to frame.
    void SetQuads(std::span<const Quad> aQuads);
    void Use() const;

private:
    template <class V>
    void SetVertices(std::span<const V> aVertices);
    void SetIndices(const void *aIndices, size_t aBytes, uint32_t aUse);

    uint32_t mArray = 0, mVertices = 0, mIndices = 0;
    size_t mIndexedQuads = 0;
    size_t mVertexBytes = 0, mIndexBytes = 0;
};
}
