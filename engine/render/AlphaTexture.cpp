/*
 * Gathers one-byte pixels in memory and sends them to the card together. Writing queues a part
 * with its pixels, a reset drops the queue and asks for new storage, and the upload makes that
 * storage first, then sends the parts in the order they were written.
 */
#include "engine/render/AlphaTexture.h"

#include "engine/core/Describe.h"

#include <GLES3/gl3.h>
#include <cstring>

namespace Engine
{
static const auto description = Describe<AlphaTexture, Texture>("Engine.AlphaTexture");

AlphaTexture::AlphaTexture(std::string aName, int32_t aWidth, int32_t aHeight)
    : Texture(std::move(aName), aWidth, aHeight)
{
    Reset(aWidth, aHeight);
}

void AlphaTexture::Reset(int32_t aWidth, int32_t aHeight)
{
    Resize(aWidth, aHeight);
    mParts.clear();
    mPixels.clear();
    mIsNew = true;
}

void AlphaTexture::Write(int32_t aX, int32_t aY, int32_t aWidth, int32_t aHeight, const uint8_t *aRows,
                         int32_t aRowLength)
{
    const Part &part = mParts.emplace_back(Part{aX - 1, aY - 1, aWidth + 2, aHeight + 2});
    // New pixels are 0, which makes the clear border, so the place needs a free pixel on each side
    // within the texture.
    mPixels.resize(mPixels.size() + size_t(part.Width * part.Height));
    // Turns the rows over: for 2 by 2 pixels the part is 4 by 4, row 0 goes to index 16 - 8 + 1 =
    // 9 and row 1 to 5.
    for (int32_t row = 0; row < aHeight; ++row)
        std::memcpy(&mPixels[mPixels.size() - size_t((row + 2) * part.Width) + 1], aRows + row * aRowLength,
                    size_t(aWidth));
}

void AlphaTexture::Upload()
{
    if (!mIsNew && mParts.empty()) return;
    Changed();
    if (std::exchange(mIsNew, false))
    {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, Width(), Height(), 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        Occupy(int64_t(Width()) * Height());
        for (GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
    }
    // Rows lie without gaps; with an alignment of 4, widths that 4 doesn't divide would be read
    // askew.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const uint8_t *pixels = mPixels.data();
    for (const Part &part : mParts)
    {
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.X, part.Y, part.Width, part.Height, GL_RED, GL_UNSIGNED_BYTE, pixels);
        pixels += part.Width * part.Height;
    }
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    mParts.clear();
    mPixels.clear();
}
}
