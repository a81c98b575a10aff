#pragma once

#include "engine/render/Texture.h"

namespace Engine
{
/// White, and only as opaque as each of its pixels says; filled piece by piece. Letters are drawn from such.
class AlphaTexture : public Texture
{
public:
    AlphaTexture(std::string aName, int32_t aWidth, int32_t aHeight);

    /// Forgets all, in a new size. What isn't written may look like anything.
    void Reset(int32_t aWidth, int32_t aHeight);
    /// Rows from the top down, as letters come; the place is its lower left pixel. All around it, a line of pixels
    /// becomes clear, as filtering mixes neighbours.
    void Write(int32_t aX, int32_t aY, int32_t aWidth, int32_t aHeight, const uint8_t *aRows, int32_t aRowLength);

protected:
    void Upload() override;

private:
    struct Part
    {
        int32_t X, Y, Width, Height;
    };

    // What the card doesn't know yet: the pixels of all parts, one behind the other, each from the bottom up.
    std::vector<Part> mParts;
    std::vector<uint8_t> mPixels;
    bool mIsNew = true;
};
}
