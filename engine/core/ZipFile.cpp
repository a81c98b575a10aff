/*
 * Gives `ZipReader` the file's size, taken once, and a callback that reads by offset with its own
 * copy of the path.
 */
#include "engine/core/ZipFile.h"

#include "engine/core/Files.h"

namespace Engine
{
ZipFile::ZipFile(const std::filesystem::path &aPath)
    : ZipReader(std::filesystem::file_size(aPath),
                [aPath](uint64_t aOffset, std::span<uint8_t> aTarget) { Files::Read(aPath, aOffset, aTarget); })
{
}
}
