#include "engine/render/Mipmaps.h"

namespace Engine
{
Mipmaps::Mipmaps(Picture aPicture)
{
    // Filtering and mipmaps mix neighbours. With colours multiplied by alpha, transparent ones add no colour: no
    // fringes.
    const auto multiply = [](uint32_t aColor, uint32_t aAlpha)
    {
        const uint32_t product = aColor * aAlpha + 128;
        return uint8_t((product + (product >> 8)) >> 8); // by 255, rounded
    };
    for (Pixel &pixel : aPicture.Pixels())
        pixel = {multiply(pixel.r, pixel.a), multiply(pixel.g, pixel.a), multiply(pixel.b, pixel.a), pixel.a};

    mLevels.push_back(std::move(aPicture));
    while (mLevels.back().Width() > 1 || mLevels.back().Height() > 1) mLevels.push_back(mLevels.back().Halved());
}
}
