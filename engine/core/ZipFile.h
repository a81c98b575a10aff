#pragma once

#include "engine/coding/ZipReader.h"

#include <filesystem>

namespace Engine
{
/// A zip archive that is a file of the system. Any number of threads may read it.
class ZipFile : public ZipReader
{
public:
    explicit ZipFile(const std::filesystem::path &aPath);
};
}
