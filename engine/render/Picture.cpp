/*
 * Keeps pixels in memory, row by row, and gets them from a file, from the target that OpenGL draws
 * on, or from a larger picture by halving. PictureFile does the reading and writing of files; here
 * its errors get the picture's name.
 */
#include "engine/render/Picture.h"

#include "engine/render/PictureFile.h"
#include "engine/render/Vertex.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{
Picture::Picture(int32_t aWidth, int32_t aHeight, Pixel aColor) : mWidth(aWidth), mHeight(aHeight)
{
    // Comes before the pixels get their room, as a negative side would turn into a huge size_t.
    CheckSize(aWidth, aHeight);
    mPixels.resize(size_t(aWidth) * size_t(aHeight), aColor);
}

void Picture::CheckSize(int32_t aWidth, int32_t aHeight, int32_t aMost)
{
    if (aWidth < 1 || aHeight < 1 || aWidth > aMost || aHeight > aMost)
        throw std::runtime_error("a picture can't be " + std::to_string(aWidth) + " x " + std::to_string(aHeight) +
                                 " pixels large: each side is from 1 to " + std::to_string(aMost));
}

Picture Picture::FromTarget(int32_t aWidth, int32_t aHeight, int32_t aX, int32_t aY)
{
    Picture picture(aWidth, aHeight);
    GLint kind = 0;
    // A target with float colours can't be read as bytes in OpenGL ES, so those are read as floats
    // and converted one by one.
    glGetIntegerv(GL_IMPLEMENTATION_COLOR_READ_TYPE, &kind);
    if (kind != GL_FLOAT && kind != GL_HALF_FLOAT)
    {
        glReadPixels(aX, aY, aWidth, aHeight, GL_RGBA, GL_UNSIGNED_BYTE, picture.mPixels.data());
        return picture;
    }
    std::vector<Vector4> colors(picture.mPixels.size());
    glReadPixels(aX, aY, aWidth, aHeight, GL_RGBA, GL_FLOAT, colors.data());
    std::ranges::transform(colors, picture.mPixels.begin(),
                           [](const Vector4 &aColor) {
                               return ToPixel({aColor.r, aColor.g, aColor.b, aColor.a});
                           });
    return picture;
}

/// Names it in whatever is wrong with it.
template <class F>
static auto Reading(const std::string &aName, const F &aFunction)
{
    // Other kinds of exceptions, such as std::bad_alloc, pass through unchanged.
    try
    {
        return aFunction();
    }
    catch (const std::runtime_error &error)
    {
        throw std::runtime_error("can't read the picture " + aName + ": " + error.what());
    }
}

Picture Picture::Read(std::span<const uint8_t> aFile, const std::string &aName, int32_t aMost)
{
    return Reading(aName, [&] { return PictureFile::Read(aFile, aMost); });
}

glm::ivec2 Picture::SizeOf(std::span<const uint8_t> aFile, const std::string &aName, int32_t aMost)
{
    return Reading(aName, [&] { return PictureFile::SizeOf(aFile, aMost); });
}

Picture Picture::Halved() const
{
    Picture half(std::max(mWidth / 2, 1), std::max(mHeight / 2, 1));
    // Offsets to the neighbours. They are 0 where a side is a single pixel, which is then counted
    // twice instead of reading past the end. An odd side loses its last column or row: 5 x 1
    // becomes 2 x 1.
    const size_t right = mWidth > 1, up = mHeight > 1 ? size_t(mWidth) : 0;
    const int32_t width = half.mWidth;
    for (int32_t y = 0; y < half.mHeight; ++y)
    {
        const Pixel *lower = &At(0, y * 2), *upper = lower + up;
        Pixel *to = &half.At(0, y);
        for (int32_t x = 0; x < width; ++x, lower += 2, upper += 2, ++to)
            for (int32_t i = 0; i < 4; ++i)
                (*to)[i] = uint8_t((lower[0][i] + lower[right][i] + upper[0][i] + upper[right][i] + 2) / 4);
    }
    return half;
}

Bytes Picture::ToPng() const { return PictureFile::ToPng(*this); }
}
