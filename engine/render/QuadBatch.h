#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

#include <array>

namespace Engine
{
/// Draws textured quads in the order in which they are added, in one call for each run of quads that share a texture.
class QuadBatch
{
public:
    struct Corner
    {
        Vector2 Position; // on the surface: from -1 to 1, y up
        Vector2 Point;    // in the texture: from 0 to 1, y up
        Pixel Color;
    };
    /// Bottom left, bottom right, top left, top right.
    using Quad = std::array<Corner, 4>;

    QuadBatch();
    ~QuadBatch();
    QuadBatch(const QuadBatch &) = delete;

    void Add(Texture &aTexture, const Quad &aQuad, bool aWithMipmaps);
    /// Draws what has been added since the last time, and tells in how many calls.
    int32_t Draw();

private:
    struct Run
    {
        Texture *Picture;
        size_t End;
        bool WithMipmaps;
    };

    uint32_t mProgram, mVertexArray, mCorners, mIndices;
    size_t mIndexedQuads = 0;
    std::vector<Quad> mQuads;
    std::vector<Run> mRuns;
};
}
