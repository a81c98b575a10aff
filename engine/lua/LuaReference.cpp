/*
 * Holds a Lua value by a number in the registry, which keeps it from being collected, and by its
 * address for comparing.
 */
#include "engine/lua/LuaReference.h"

#include "engine/core/Describe.h"
#include "engine/lua/LuaLink.h"

namespace Engine
{
static const auto description = Describe<LuaReference>("Engine.LuaReference");

// The address is read before `luaL_ref` takes the value off the stack.
LuaReference::LuaReference(lua_State *aState)
    : mLink(LuaLink::Of(aState)), mIdentity(lua_topointer(aState, -1)), mNumber(luaL_ref(aState, LUA_REGISTRYINDEX))
{
}

LuaReference::~LuaReference()
{
    std::lock_guard lock(mLink->Mutex);
    // Only queued, as this may be any thread; `ReleaseDropped` frees it.
    if (mLink->State) mLink->Dropped.push_back(mNumber);
}

bool LuaReference::IsOpen() const { return mLink->State != nullptr; }

lua_State *LuaReference::Push() const
{
    lua_rawgeti(mLink->State, LUA_REGISTRYINDEX, mNumber);
    return mLink->State;
}

void LuaReference::PushTo(lua_State *aState) const
{
    const bool isOurs = aState == mLink->State || LuaLink::Of(aState) == mLink; // to look up the link takes longer
    if (isOurs) lua_rawgeti(aState, LUA_REGISTRYINDEX, mNumber);
    else lua_pushnil(aState);
}
}
