#pragma once

#include <lua.hpp>

#include <string>

/// Where scripts are, also those in coroutines, each of which has a stack of its own.
namespace Engine
{
/// Has `coroutine.wrap` tell where in a coroutine an error arose. Lua's own tells who resumed it instead.
void OpenTraces(lua_State *aState);

/// What an environment runs, the innermost coroutine first; empty if nothing.
std::string TraceOf(lua_State *aMain);

/// For `lua_pcall`: turns whatever was raised into text with the place it came from.
int AddTrace(lua_State *aState);
}
