/*
 * Times how Lua reaches an engine object through its description, beside a userdata whose getter
 * and setter are written against the Lua API by hand. The start script makes the globals thing,
 * callback, crowd and change; Loop then wraps each statement in a Lua function, and Compare sets
 * it against the handmade get or set. The script has to run before Loop is given a statement that
 * uses its globals. With the argument "anchors", calls.lua does the timing instead and no aim is
 * checked.
 */
#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "support/Compare.h"

#include <cstring>
#include <lua.hpp>

using namespace Engine;

namespace
{
class Thing : public Object
{
public:
    static Thing *Make() { return New<Thing>(); }
    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    double Get() const { return mValue; }
    void Set(double aValue) { mValue = aValue; }

    double Field = 1;
    Delegate<void(double)> Callback;

private:
    std::string mName;
    double mValue = 1;
};

// Nothing reads this variable: its initialisation, before main, is what makes Thing known to the
// scripts. Get and Set are listed twice, to be reached both as methods and as the property Value.
const auto description = Describe<Thing, Object>("Thing")
                             .MadeBy<&Thing::Make>()
                             .Members<&Thing::Field, &Thing::Callback, &Thing::Get, &Thing::Set>()
                             .Property<&Thing::Get, &Thing::Set>("Value");

/// The same getter and setter as one would write them for Lua by hand.
struct ByHand
{
    const void *Mark;
    double Value;
};
const char mark = 0;

// A userdata is known by the address of mark in its first field, which saves looking up a
// metatable. luaL_typeerror doesn't return, so the result is never null.
ByHand *Marked(lua_State *aState)
{
    auto *thing = static_cast<ByHand *>(lua_touserdata(aState, 1));
    if (!thing || thing->Mark != &mark) luaL_typeerror(aState, 1, "ByHand");
    return thing;
}

int Get(lua_State *aState)
{
    lua_pushnumber(aState, Marked(aState)->Value);
    return 1;
}

int Set(lua_State *aState)
{
    Marked(aState)->Value = luaL_checknumber(aState, 2);
    return 0;
}

// The stack holds the userdata, its metatable and the methods in turn; each call at the end pops
// one of them, and the stack is left as it was found.
void OpenByHand(lua_State *aState)
{
    *static_cast<ByHand *>(lua_newuserdatauv(aState, sizeof(ByHand), 0)) = {&mark, 1};
    luaL_newmetatable(aState, "ByHand");
    const luaL_Reg methods[] = {{"get", Get}, {"set", Set}, {nullptr, nullptr}};
    luaL_newlib(aState, methods);
    lua_setfield(aState, -2, "__index");
    lua_setmetatable(aState, -2);
    lua_setglobal(aState, "byHand");
}

constexpr int CALLS = 100'000;

/// A loop around the statement.
Delegate<void()> Loop(LuaEnvironment &aLua, const std::string &aStatement)
{
    // Locals of the chunk, so that the loop reaches object and last without looking up a global
    // each time.
    aLua.Run("local object, last = thing  function loop() for i = 1, " + std::to_string(CALLS) + " do " + aStatement +
                 " end end",
             "loop");
    // Fetched at once, as the next call of Loop gives the global another function.
    return aLua.Globals().Get<Delegate<void()>>("loop");
}
}

int main(int aCount, char **aArguments)
{
    LuaEnvironment lua;
    OpenByHand(lua.State());
    // One assignment and the 999 rounds from 2 to 1000 give crowd its 1,000 listeners.
    lua.Run("thing = Thing()  thing.Callback = function() end  callback = thing.Callback\n"
            "crowd = Thing()  crowd.Callback = print  for _ = 2, 1000 do crowd.Callback:Add(print) end\n"
            "function change() crowd.Callback:Add(print) crowd.Callback:Remove(print) end",
            "start");
    const auto get = Loop(lua, "last = byHand:get()"), set = Loop(lua, "byHand:set(i)");

    if (aCount > 1 && !std::strcmp(aArguments[1], "anchors"))
    {
        lua.Run(R"lua(
            local time = dofile("calls.lua")
            time("client", thing, { call_get = "last = object.Value", call_set = "object.Value = i" })
        )lua",
                "anchors");
        return 0;
    }
    bool reached = true;
    // All tuples need one type, hence 10.0 and not 10. The last statement calls change 100 times
    // in its 100,000 rounds.
    for (const auto &[work, statement, bound, aim] :
         {std::tuple("a property read", "last = object.Value", &get, 1.5),
          std::tuple("a property written", "object.Value = i", &set, 1.5),
          std::tuple("a field read", "last = object.Field", &get, 1.5),
          std::tuple("a method with a result", "last = object:Get()", &get, 2.1),
          std::tuple("a method with an argument", "object:Set(i)", &set, 2.1),
          std::tuple("a callback read", "last = object.Callback", &get, 10.0),
          std::tuple("a callback called", "callback(i)", &set, 3.5),
          std::tuple("1000 listeners changed", "if i % 1000 == 0 then change() end", &set, 50.0)})
        reached &= Compare({work, Loop(lua, statement), "by hand", *bound, aim, CALLS});
    return reached ? 0 : 1;
}
