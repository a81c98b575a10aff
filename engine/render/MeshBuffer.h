#pragma once

#include "engine/render/MeshVertex.h"
#include "engine/render/Vertex.h"

#include <functional>
#include <memory>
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

    void Set(std::span<const MeshVertex> aVertices, std::span<const uint32_t> aIndices);
    /// Those of another buffer, as bones have them now.
    void SetPose(const MeshBuffer &aMesh, std::span<const PosedVertex> aVertices);
    /// Of quads alone, whose indices are the same in all such buffers.
    void SetQuads(std::span<const Quad> aQuads);
    /// So many, written where the card takes them from, which is slow to read.
    void SetQuads(size_t aCount, const std::function<void(Quad *)> &aWrite);
    void Use() const;

private:
    class Indices;

    template <class V, class F>
    void WriteVertices(size_t aCount, F &&aWrite);
    template <class V>
    void SetVertices(std::span<const V> aVertices);

    uint32_t mArray = 0, mVertices = 0;
    size_t mVertexBytes = 0;
    std::shared_ptr<Indices> mIndices;
};
}
