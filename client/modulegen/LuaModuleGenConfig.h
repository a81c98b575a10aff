#pragma once

#include <filesystem>

namespace Quillmark::Lua
{
/// Where the generator's templates are and where it writes to: all below the app's folder.
struct LuaModuleGenConfig
{
    static std::filesystem::path LUAEDITORROOTPATH();
    static std::filesystem::path MODULEGENROOTPATH();

    static std::filesystem::path TEMPLATEPATH();
    static std::filesystem::path PAGETEMPLATENAME();
    static std::filesystem::path SECTIONTEMPATELNAME();
    static std::filesystem::path LOGICTEMPLATENAME();
    static std::filesystem::path DATATEMPLATENAME();
    static std::filesystem::path SERVICETEMPLATENAME();

    static std::filesystem::path OUTPUTPATH();
    static constexpr const char *OUTPUTFILESUFFIX = ".lua";
};
}
