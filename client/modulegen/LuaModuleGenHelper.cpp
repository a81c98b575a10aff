/*
 * Supplies the separate steps of reading, filling in and writing, which keep no state between
 * them.
 */
#include "client/modulegen/LuaModuleGenHelper.h"

#include "client/core/EnvPath.h"
#include "engine/core/Files.h"

namespace Quillmark::Lua
{
std::string LuaModuleGenHelper::FindContent(const std::filesystem::path &aPath)
{
    return Engine::Files::ReadText(aPath);
}

std::string LuaModuleGenHelper::GenModuleContent(const std::string &aTemplate, const std::string &aModule)
{
    return Framework::Enviornment::Replaced(aTemplate, "[MODULE]", aModule);
}

bool LuaModuleGenHelper::GenOutput(const std::string &aContent, const std::filesystem::path &aPath,
                                   const std::filesystem::path &aFile)
{
    // A folder that is already there is no error, so a module can be made again.
    std::filesystem::create_directories(aPath);
    Engine::Files::Write(aFile, aContent);
    // Reached only if nothing threw, so the result is never false.
    return true;
}
}
