#include "engine/render/Mipmaps.h"

namespace Engine
{
Mipmaps::Mipmaps(Picture aPicture)
{
    // Filtering and mipmaps mix neighbours. With colours multiplied by alpha, transparent ones add no colour: no
    // fringes.
    for (Pixel &pixel : aPicture.Pixels()) pixel = Multiply(pixel);

    mLevels.push_back(std::move(aPicture));
    while (mLevels.back().Width() > 1 || mLevels.back().Height() > 1) mLevels.push_back(mLevels.back().Halved());
}
}
