#pragma once

#include <exception>
#include <lua.hpp>
#include <new>
#include <string_view>
#include <utility>

namespace Native
{
/// A function as Lua takes it: C++ exceptions become Lua errors.
template <int (*F)(lua_State *)>
int LuaEntry(lua_State *aState)
{
    try
    {
        return F(aState);
    }
    catch (const std::exception &error)
    {
        return luaL_error(aState, "%s", error.what());
    }
}

/// The text that a function was given; a Lua error if it was given something else.
inline std::string_view TextAt(lua_State *aState, int aIndex)
{
    size_t length = 0;
    const char *text = luaL_checklstring(aState, aIndex, &length);
    return {text, length};
}

/// For functions that give a text.
inline int PushText(lua_State *aState, std::string_view aText)
{
    lua_pushlstring(aState, aText.data(), aText.size());
    return 1;
}

/// Shows a C++ class to Lua: its objects are userdata with methods, and end with the last reference to them. There is
/// one constant of this for each class.
template <class T>
class LuaClass
{
public:
    /// The name is what errors say where a script gives something else.
    constexpr explicit LuaClass(const char *aName) : mName(aName) {}
    LuaClass(const LuaClass &) = delete;

    /// Once for each Lua environment, before the first object.
    void Open(lua_State *aState, const luaL_Reg *aMethods = nullptr) const
    {
        lua_newtable(aState);
        lua_pushlightuserdata(aState, const_cast<LuaClass *>(this));
        lua_pushcclosure(aState, End, 1);
        lua_setfield(aState, -2, "__gc");
        lua_newtable(aState);
        if (aMethods) luaL_setfuncs(aState, aMethods, 0);
        lua_setfield(aState, -2, "__index");
        lua_pushstring(aState, mName);
        lua_setfield(aState, -2, "__name");
        lua_pushboolean(aState, false);
        lua_setfield(aState, -2, "__metatable"); // only `debug` reaches it
        lua_rawsetp(aState, LUA_REGISTRYINDEX, this);
    }

    /// Makes an object and puts it on the stack.
    template <class... Args>
    T &Push(lua_State *aState, Args &&...aArgs) const
    {
        auto *box = new (lua_newuserdatauv(aState, sizeof(Box), 0)) Box{this, T(std::forward<Args>(aArgs)...)};
        lua_rawgetp(aState, LUA_REGISTRYINDEX, this);
        lua_setmetatable(aState, -2);
        return box->Object;
    }

    /// The object that a function was given; a Lua error if it was given something else.
    T &At(lua_State *aState, int aIndex = 1) const
    {
        auto *box = static_cast<Box *>(lua_touserdata(aState, aIndex));
        // A light userdata has no length.
        if (!box || lua_rawlen(aState, aIndex) < sizeof(Box) || box->Class != this)
            luaL_typeerror(aState, aIndex, mName);
        return box->Object;
    }

private:
    struct Box
    {
        const LuaClass *Class;
        T Object;
    };
    static_assert(alignof(Box) <= alignof(lua_Number));

    static int End(lua_State *aState)
    {
        static_cast<const LuaClass *>(lua_touserdata(aState, lua_upvalueindex(1)))->At(aState);
        auto *box = static_cast<Box *>(lua_touserdata(aState, 1));
        box->Class = nullptr;
        box->Object.~T();
        return 0;
    }

    const char *mName;
};
}
