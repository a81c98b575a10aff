#pragma once

#include "engine/render/Vertex.h"

#include <algorithm>
#include <span>
#include <vector>

namespace Engine
{
/// The triangles of something on a screen, in the space of its rect. Most are quads, which need no indices of their
/// own.
class UIMesh
{
public:
    std::vector<Vertex> Vertices;

    void Clear();
    /// The corners in turn around it.
    void AddQuad(const Quad &aQuad) { AddQuads({&aQuad, 1}); }
    void AddQuads(std::span<const Quad> aQuads);
    /// Upright, with its lower left and upper right corner.
    void AddRect(const Vector2 &aMin, const Vector2 &aMax, const Vector2 &aUvMin, const Vector2 &aUvMax, Pixel aColor);
    /// By the numbers of three vertices.
    void AddTriangle(uint32_t aFirst, uint32_t aSecond, uint32_t aThird)
    {
        mIndices.insert(mIndices.end(), {aFirst, aSecond, aThird});
    }

    /// All but the copies that shadows have put behind it, which come first.
    std::span<Vertex> Own() { return std::span(Vertices).subspan(std::min(mCopies, Vertices.size())); }
    /// In their place, where all are quads.
    void SetOwn(std::span<const Quad> aQuads);
    /// So many vertices from the first one on are such copies.
    void SetCopies(size_t aVertices) { mCopies = aVertices; }
    size_t Copies() const { return mCopies; }

    /// So many vertices from the first one on are quads by fours; all further triangles have indices.
    size_t QuadVertices() const { return mQuadVertices; }
    const std::vector<uint32_t> &Indices() const { return mIndices; }
    /// Throws if a triangle has a corner that isn't there.
    void Check() const;

private:
    size_t mQuadVertices = 0, mCopies = 0;
    std::vector<uint32_t> mIndices;
};
}
