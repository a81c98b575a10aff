#pragma once

#include <filesystem>

namespace Quillmark
{
/// Packs and unpacks files of any size. What fails throws, and leaves the target as it was.
void Compress(const std::filesystem::path &aSource, const std::filesystem::path &aTarget);
void Decompress(const std::filesystem::path &aSource, const std::filesystem::path &aTarget);
}
