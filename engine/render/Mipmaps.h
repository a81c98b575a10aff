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

    /// The whole one first, then each half as wide and high as the one before.
    const std::vector<Picture> &Levels() const { return mLevels; }

private:
    std::vector<Picture> mLevels;
};
}
