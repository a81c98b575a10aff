#pragma once

#include "engine/render/Picture.h"

namespace Engine
{
/// A picture as the graphics card takes it: colours multiplied by alpha, and smaller copies down to a single pixel. It
/// takes milliseconds to make, on any thread.
class Mipmaps
{
public:
    Mipmaps(Picture aPicture);

    /// Multiplies a colour by its alpha.
    static Pixel Multiply(Pixel aColor)
    {
        const auto by = [&](uint32_t aPart)
        {
            const uint32_t product = aPart * aColor.a + 128;
            return uint8_t((product + (product >> 8)) >> 8); // by 255, rounded
        };
        return {by(aColor.r), by(aColor.g), by(aColor.b), aColor.a};
    }

    /// The whole one first, then each half as wide and high as the one before.
    const std::vector<Picture> &Levels() const { return mLevels; }

private:
    std::vector<Picture> mLevels;
};
}
