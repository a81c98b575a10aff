#include "engine/render/Picture.h"

#include <GLES3/gl3.h>
#include <cstring>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_FAILURE_USERMSG
#define STBI_NO_STDIO
#define STBI_ONLY_JPEG
#define STBI_ONLY_PNG
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO
#include <stb/stb_image_write.h>

namespace Engine
{
Picture::Picture(int32_t aWidth, int32_t aHeight, Pixel aColor) : mWidth(aWidth), mHeight(aHeight)
{
    CheckSize(aWidth, aHeight);
    mPixels.resize(size_t(aWidth) * size_t(aHeight), aColor);
}

void Picture::CheckSize(int32_t aWidth, int32_t aHeight)
{
    if (aWidth < 1 || aHeight < 1 || aWidth > MOST || aHeight > MOST)
        throw std::runtime_error("a picture can't be " + std::to_string(aWidth) + " x " + std::to_string(aHeight) +
                                 " pixels large: each side is from 1 to " + std::to_string(MOST));
}

Picture Picture::FromTarget(int32_t aWidth, int32_t aHeight)
{
    Picture picture(aWidth, aHeight);
    glReadPixels(0, 0, aWidth, aHeight, GL_RGBA, GL_UNSIGNED_BYTE, picture.mPixels.data());
    return picture;
}

Picture Picture::Read(std::span<const uint8_t> aFile, const std::string &aName)
{
    int width = 0, height = 0, channels = 0;
    const auto size = int(std::min<size_t>(aFile.size(), INT32_MAX));
    try
    {
        // The size first: a few bytes can claim one that fills the memory.
        if (!stbi_info_from_memory(aFile.data(), size, &width, &height, &channels))
            throw std::runtime_error("this is neither PNG nor JPEG");
        Picture picture(width, height);
        stbi_set_flip_vertically_on_load_thread(true);
        const std::unique_ptr<stbi_uc, void (*)(void *)> pixels(
            stbi_load_from_memory(aFile.data(), size, &width, &height, &channels, sizeof(Pixel)), stbi_image_free);
        if (!pixels) throw std::runtime_error(std::string("the file is damaged: ") + stbi_failure_reason());
        std::memcpy(picture.mPixels.data(), pixels.get(), picture.mPixels.size() * sizeof(Pixel));
        return picture;
    }
    catch (const std::runtime_error &error)
    {
        throw std::runtime_error("can't read the picture " + aName + ": " + error.what());
    }
}

Picture Picture::Halved() const
{
    Picture half(std::max(mWidth / 2, 1), std::max(mHeight / 2, 1));
    const size_t right = mWidth > 1, up = mHeight > 1 ? size_t(mWidth) : 0;
    for (int32_t y = 0; y < half.mHeight; ++y)
    {
        const Pixel *from = &At(0, y * 2);
        Pixel *to = &half.At(0, y);
        for (int32_t x = 0; x < half.mWidth; ++x, from += 2)
            *to++ = (glm::u16vec4(from[0]) + glm::u16vec4(from[right]) + glm::u16vec4(from[up]) +
                     glm::u16vec4(from[up + right]) + uint16_t(2)) /
                    uint16_t(4);
    }
    return half;
}

Bytes Picture::ToPng() const
{
    Bytes file;
    const auto append = [](void *aFile, void *aData, int aSize)
    {
        const auto *data = static_cast<const uint8_t *>(aData);
        static_cast<Bytes *>(aFile)->assign(data, data + aSize);
    };
    stbi_flip_vertically_on_write(true);
    if (!stbi_write_png_to_func(append, &file, mWidth, mHeight, sizeof(Pixel), mPixels.data(), 0))
        throw std::bad_alloc();
    return file;
}
}
