#pragma once

#include "engine/render/Picture.h"

namespace Engine
{
/// Pictures as PNG and JPEG hold them. Whatever the bytes are, reading asks for no more memory than a whole file of
/// that length can fill. Throws `std::runtime_error` that says what is wrong, also if a side has more pixels than
/// wanted.
class PictureFile
{
public:
    static Picture Read(std::span<const uint8_t> aFile, int32_t aMost);
    static Bytes ToPng(const Picture &aPicture);

private:
    static Picture ReadPng(std::span<const uint8_t> aFile, int32_t aMost);
    static Picture ReadJpeg(std::span<const uint8_t> aFile, int32_t aMost);
};
}
