/*
 * Ties a Lua state to the host's references and makes the protected calls. `Of` finds or makes the
 * one link of a state in its registry, which coroutines share; `ReleaseDropped` frees the registry
 * numbers that dying references have queued there.
 */
#include "engine/lua/LuaLink.h"

#include "engine/lua/LuaTrace.h"

namespace Engine
{
// Only its address matters, as a registry key that nothing else can have.
static const char LINK = 0;

std::shared_ptr<LuaLink> LuaLink::Of(lua_State *aState)
{
    lua_rawgetp(aState, LUA_REGISTRYINDEX, &LINK);
    auto *link = static_cast<std::shared_ptr<LuaLink> *>(lua_touserdata(aState, -1));
    lua_pop(aState, 1);
    if (link) return *link;

    link = new (lua_newuserdatauv(aState, sizeof(std::shared_ptr<LuaLink>), 0))
        std::shared_ptr(std::make_shared<LuaLink>());
    (*link)->State = aState;
    lua_createtable(aState, 0, 1);
    lua_pushcfunction(aState,
                      [](lua_State *aClosing)
                      {
                          static_cast<std::shared_ptr<LuaLink> *>(lua_touserdata(aClosing, 1))->~shared_ptr();
                          return 0;
                      });
    lua_setfield(aState, -2, "__gc");
    // Only now, with `__gc` already in the metatable: Lua marks a value for finalizing at this
    // moment and would miss one added later.
    lua_setmetatable(aState, -2);
    lua_rawsetp(aState, LUA_REGISTRYINDEX, &LINK);
    return *link;
}

void LuaLink::ReleaseDropped()
{
    std::vector<int> dropped;
    {
        std::lock_guard lock(Mutex);
        // Swapped out so that other threads can go on dropping while the numbers are freed.
        dropped.swap(Dropped);
    }
    for (int number : dropped) luaL_unref(State, LUA_REGISTRYINDEX, number);
}

void CallProtected(lua_State *aState, int aArguments, int aResults)
{
    // With a function and two arguments at 1 to 3, this is 1. The handler goes in there, the
    // results follow from 2, and removing it moves them down to 1.
    const int function = lua_gettop(aState) - aArguments;
    lua_pushcfunction(aState, AddTrace);
    lua_insert(aState, function);
    if (lua_pcall(aState, aArguments, aResults, function) != LUA_OK)
    {
        size_t length = 0;
        const char *text = lua_tolstring(aState, -1, &length);
        LuaError error(text ? std::string(text, length) : "out of memory");
        lua_settop(aState, function - 1);
        throw error;
    }
    lua_remove(aState, function);
}
}
