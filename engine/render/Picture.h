#pragma once

#include "engine/core/Value.h"

#include <glm/gtc/type_precision.hpp>
#include <span>

namespace Engine
{
/// Red, green, blue and alpha; the colours are not multiplied by alpha.
using Pixel = glm::u8vec4;

/// Pixels in memory, row after row from the bottom up.
class Picture
{
public:
    /// The largest width and height.
    static constexpr int32_t MOST = 8192;

    Picture(int32_t aWidth, int32_t aHeight, Pixel aColor = {});
    /// Throws `std::runtime_error` if nothing can be that large.
    static void CheckSize(int32_t aWidth, int32_t aHeight, int32_t aMost = MOST);

    /// Reads PNG and JPEG. Throws `std::runtime_error` that names the picture and what is wrong with it, also if a side
    /// has more pixels than that.
    static Picture Read(std::span<const uint8_t> aFile, const std::string &aName, int32_t aMost = MOST);
    /// How wide and high that will be. Throws what is seen already.
    static glm::ivec2 SizeOf(std::span<const uint8_t> aFile, const std::string &aName, int32_t aMost = MOST);
    /// What has been drawn on the current target, from that corner on.
    static Picture FromTarget(int32_t aWidth, int32_t aHeight, int32_t aX = 0, int32_t aY = 0);
    Bytes ToPng() const;

    /// Half as wide and high, each pixel the mean of four.
    Picture Halved() const;

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }

    Pixel &At(int32_t aX, int32_t aY) { return mPixels[size_t(aY) * size_t(mWidth) + size_t(aX)]; }
    const Pixel &At(int32_t aX, int32_t aY) const { return const_cast<Picture *>(this)->At(aX, aY); }
    std::span<Pixel> Pixels() { return mPixels; }
    std::span<const Pixel> Pixels() const { return mPixels; }

private:
    int32_t mWidth, mHeight;
    std::vector<Pixel> mPixels;
};
}
