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
    /// How wide and high it is, without the pixels.
    static glm::ivec2 SizeOf(std::span<const uint8_t> aFile, int32_t aMost);
    static Bytes ToPng(const Picture &aPicture);
    /// The same picture for an archive to pack, from which a PNG is read in less than half the time if it doesn't pack
    /// its pixels itself. Which of these forms gets smallest there depends on the picture. A large one stays as it is:
    /// unpacked, it would take as much memory again as its pixels while it is read.
    static std::vector<Bytes> Unpacked(const Bytes &aFile);
};
}
