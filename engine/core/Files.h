#pragma once

#include "engine/core/Value.h"

#include <filesystem>
#include <optional>
#include <string_view>

namespace Engine
{
/// Whole files at once. What fails throws `std::filesystem::filesystem_error` with the file's name and the reason.
class Files
{
public:
    static Bytes Read(const std::filesystem::path &aPath);
    static std::string ReadText(const std::filesystem::path &aPath);

    /// The file is either the old one or the whole new one, whatever happens meanwhile. Makes missing folders.
    static void Write(const std::filesystem::path &aPath, std::string_view aContent);
};
}
