#pragma once

#include "engine/lua/LuaFunction.h"

#include <lua.hpp>

#include <memory>
#include <mutex>
#include <vector>

namespace Engine
{
/// What an environment shares with everything that refers into it: tells them when it closes, and takes back what they
/// drop.
struct LuaLink
{
    lua_State *State = nullptr; // none once closed
    std::mutex Mutex;
    std::vector<int> Dropped;

    void ReleaseDropped();

    static std::shared_ptr<LuaLink> Of(lua_State *aState);
};

/// The stack is afterwards as high as it was, however the scope is left.
class LuaStack
{
public:
    explicit LuaStack(lua_State *aState, int aRoom = LUA_MINSTACK) : mState(aState), mTop(lua_gettop(aState))
    {
        if (!lua_checkstack(aState, aRoom)) throw LuaError("too many calls inside each other");
    }
    ~LuaStack() { lua_settop(mState, mTop); }
    LuaStack(const LuaStack &) = delete;

    int Top() const { return mTop; }

private:
    lua_State *mState;
    int mTop;
};

/// Calls the function below the arguments and leaves the results there. Throws `LuaError`, with the stack trace.
void CallProtected(lua_State *aState, int aArguments, int aResults);

/// A C function for Lua whose C++ exceptions become Lua errors. Lua's own errors are exceptions too, and pass.
template <int (*F)(lua_State *)>
int LuaEntry(lua_State *aState)
{
    try
    {
        return F(aState);
    }
    catch (const std::exception &error)
    {
        luaL_where(aState, 1);
        lua_pushstring(aState, error.what());
        lua_concat(aState, 2);
    }
    return lua_error(aState);
}

template <class F>
int RunInside(lua_State *aState)
{
    F &function = *static_cast<F *>(lua_touserdata(aState, 1));
    lua_settop(aState, 0);
    function();
    return 0;
}

/// Runs the function, which may do with the state whatever can fail, on a stack of its own. Throws `LuaError`.
template <class F>
void Protect(lua_State *aState, F aFunction)
{
    lua_pushcfunction(aState, LuaEntry<RunInside<F>>);
    lua_pushlightuserdata(aState, &aFunction);
    CallProtected(aState, 1, 0);
}
}
