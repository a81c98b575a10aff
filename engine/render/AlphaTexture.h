#pragma once

#include "engine/render/Texture.h"

#include <span>

namespace Engine
{
/// White, and only as opaque as each of its pixels says; filled piece by piece. Letters are drawn from such.
class AlphaTexture : public Texture
{
public:
    AlphaTexture(std::string aName, int32_t aWidth, int32_t aHeight);

    /// Empties it, in a new size.
    void Reset(int32_t aWidth, int32_t aHeight);
    /// Rows from the top down, as letters come; the place is its lower left pixel.
    void Write(int32_t aX, int32_t aY, int32_t aWidth, int32_t aHeight, const uint8_t *aRows, int32_t aRowLength);

protected:
    void Upload() override;

private:
    std::vector<uint8_t> mPixels;
    int32_t mFirstNew = 0, mEndOfNew = 0; // rows that the card doesn't know
    bool mIsNew = true;
};
}
