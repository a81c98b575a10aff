#pragma once

#include "engine/lua/LuaTable.h"

#include <string>

namespace Quillmark::Lua
{
/// Small helps for those who drive Lua objects.
class LuaUtil
{
public:
    /// A new object of the class that the source at that path defines, made by the scripts' own
    /// `CSUtil.CreateLuaClass`. Throws `Engine::LuaError`.
    static Engine::LuaTable CreateLuaClass(const std::string &aLuaPath);
    /// What stands under a dotted path in the global table `config`, or none.
    static Engine::LuaTable GetConfigLuaTable(const std::string &aTableName);
};
}
