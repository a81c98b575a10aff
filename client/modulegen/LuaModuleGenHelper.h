#pragma once

#include <filesystem>
#include <string>

namespace Quillmark::Lua
{
/// The steps of making a file from its template. What fails throws `std::filesystem::filesystem_error`.
class LuaModuleGenHelper
{
public:
    static std::string FindContent(const std::filesystem::path &aPath);
    /// The template with the name for every "[MODULE]".
    static std::string GenModuleContent(const std::string &aTemplate, const std::string &aModule);
    /// Makes the folder if need be, and writes the file, over one that is there.
    static bool GenOutput(const std::string &aContent, const std::filesystem::path &aPath,
                          const std::filesystem::path &aFile);
};
}
