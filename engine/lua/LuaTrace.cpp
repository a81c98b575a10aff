#include "engine/lua/LuaTrace.h"

#include "engine/lua/LuaLink.h"

#include <algorithm>

namespace Engine
{
namespace
{
lua_CFunction resume = nullptr; // Lua's own

/// What the functions that `coroutine.wrap` makes keep.
enum EKept : int
{
    ROUTINE = 1,
    FAILURE, // where it failed
};

int RunWrapped(lua_State *aState);

/// Puts the function of a state, which may be another one, at that level, and gives it if it is a C function.
lua_CFunction PushFunction(lua_State *aState, lua_State *aOf, int aLevel, lua_Debug &aCall)
{
    if (!lua_getstack(aOf, aLevel, &aCall)) return nullptr;
    lua_getinfo(aState, "f", &aCall);
    return lua_tocfunction(aState, -1);
}

/// Ended by a line break. Where a wrapped coroutine has failed, whose error the other state passes on, comes first.
std::string TraceFrom(lua_State *aState, lua_State *aOf, int aLevel)
{
    const int top = lua_gettop(aState);
    std::string trace;
    lua_Debug call;
    if (PushFunction(aState, aOf, aLevel, call) == RunWrapped && lua_getupvalue(aState, -1, FAILURE))
        if (const char *failure = lua_tostring(aState, -1)) trace = failure;
    luaL_traceback(aState, aOf, nullptr, aLevel);
    trace += lua_tostring(aState, -1);
    trace += '\n';
    lua_settop(aState, top);
    return trace;
}

int RunWrapped(lua_State *aState)
{
    lua_State *routine = lua_tothread(aState, lua_upvalueindex(ROUTINE));
    const int given = lua_gettop(aState);
    if (!lua_checkstack(routine, given)) return luaL_error(aState, "too many arguments to resume");
    lua_xmove(aState, routine, given);
    int results = 0;
    if (lua_resume(routine, aState, given, &results) <= LUA_YIELD)
    {
        luaL_checkstack(aState, results, "too many results to resume");
        lua_xmove(routine, aState, results);
        return results;
    }
    if (lua_status(routine) > LUA_YIELD)
    {
        lua_pushstring(aState, TraceFrom(aState, routine, 0).c_str());
        lua_replace(aState, lua_upvalueindex(FAILURE));
        lua_resetthread(routine); // closes its variables with `__close`
        lua_xmove(routine, aState, 1);
    }
    else // it has ended, or runs already
    {
        lua_xmove(routine, aState, 1); // a coroutine may have resumed itself
        luaL_where(aState, 1);
        lua_insert(aState, -2);
        lua_concat(aState, 2);
    }
    return lua_error(aState);
}

int Wrap(lua_State *aState)
{
    luaL_checktype(aState, 1, LUA_TFUNCTION);
    lua_State *routine = lua_newthread(aState);
    lua_pushvalue(aState, 1);
    lua_xmove(aState, routine, 1);
    lua_pushnil(aState);
    lua_pushcclosure(aState, RunWrapped, FAILURE);
    return 1;
}

/// The coroutine that a state has resumed, or none.
lua_State *ResumedBy(lua_State *aState)
{
    const LuaStack stack(aState);
    lua_Debug call;
    const lua_CFunction function = PushFunction(aState, aState, 0, call);
    const char *found = nullptr;
    if (function == RunWrapped) found = lua_getupvalue(aState, -1, ROUTINE);
    else if (function == resume) found = lua_getlocal(aState, &call, 1);
    return found ? lua_tothread(aState, -1) : nullptr;
}
}

void OpenTraces(lua_State *aState)
{
    const LuaStack stack(aState);
    lua_getglobal(aState, LUA_COLIBNAME);
    lua_getfield(aState, -1, "resume");
    resume = lua_tocfunction(aState, -1);
    lua_pushcfunction(aState, Wrap);
    lua_setfield(aState, -3, "wrap");
}

std::string TraceOf(lua_State *aMain)
{
    std::vector<lua_State *> running;
    lua_Debug call;
    for (lua_State *next = aMain; next && lua_getstack(next, 0, &call); next = ResumedBy(next))
    {
        if (std::ranges::find(running, next) != running.end()) break;
        running.push_back(next);
    }
    const LuaStack stack(aMain);
    std::string trace;
    for (; !running.empty(); running.pop_back()) trace += TraceFrom(aMain, running.back(), 0);
    return trace;
}

int AddTrace(lua_State *aState)
{
    luaL_tolstring(aState, 1, nullptr);
    lua_pushliteral(aState, "\n");
    const std::string trace = TraceFrom(aState, aState, 1);
    lua_pushlstring(aState, trace.data(), trace.size() - 1);
    lua_concat(aState, 3);
    return 1;
}
}
