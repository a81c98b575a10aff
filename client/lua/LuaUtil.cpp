/*
 * Reaches into the global table of the one Lua environment by dotted path, to call the scripts'
 * class maker or fetch a config table.
 */
#include "client/lua/LuaUtil.h"

#include "client/lua/LuaGlobalState.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Lua
{
LuaTable LuaUtil::CreateLuaClass(const std::string &aLuaPath)
{
    constexpr const char *MAKER = "CSUtil.CreateLuaClass";
    const auto make = LuaGlobalState::Globals().Get<Delegate<LuaTable(const std::string &)>>(MAKER);
    // Without an environment nothing is found in the globals, so this throws then too.
    if (!make) throw LuaError("no script defines " + std::string(MAKER) + ", which is to make " + aLuaPath);
    return make(aLuaPath);
}

LuaTable LuaUtil::GetConfigLuaTable(const std::string &aTableName)
{
    return LuaGlobalState::Globals().Get<LuaTable>("config." + aTableName);
}
}
