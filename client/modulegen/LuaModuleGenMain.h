#pragma once

#include <string>

namespace Quillmark::Lua
{
/// The module, and which of its files to make.
struct LuaModuleGenOption
{
    std::string ModuleName;
    bool GenPage = false, GenLogic = false, GenData = false, GenService = false, GenSection = false;
};

/// Writes the first Lua files of a new game module, for authors.
class LuaModuleGenMain
{
public:
    /// Makes the files in the order of the options. If one fails, that is thrown, and those after it are not made.
    static void GenMain(const LuaModuleGenOption &aOption);
};
}
