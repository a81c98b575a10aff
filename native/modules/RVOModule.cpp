/*
 * Lets scripts keep a crowd of agents and walls, set the agents' goals, move time on and read back
 * places and velocities. A script makes a crowd with new and passes it first to each method.
 * Agents and walls are known to scripts by numbers from 1, which are checked and turned into slots
 * from 0. Results come as one flat table of numbers, which the script can hand in again for the
 * next reading.
 */
#include "native/Native.h"
#include "native/modules/Crowd.h"
#include "native/modules/LuaClass.h"

#include <cmath>

namespace Native
{
namespace
{
constexpr LuaClass<Crowd> CROWD{"RVO"};

// Infinity fails the comparison, and so does NaN, for which each comparison is false. What the
// other functions take through here is finite.
double NumberAt(lua_State *aState, int aIndex)
{
    const double number = luaL_checknumber(aState, aIndex);
    // Far beyond any map, and far from where squares would overflow.
    luaL_argcheck(aState, std::abs(number) <= 1e9, aIndex, "must be from -1e9 to 1e9");
    return number;
}

double PositiveAt(lua_State *aState, int aIndex)
{
    const double number = NumberAt(aState, aIndex);
    luaL_argcheck(aState, number > 0, aIndex, "must be above 0");
    return number;
}

glm::dvec2 PlaceAt(lua_State *aState, int aFirst) { return {NumberAt(aState, aFirst), NumberAt(aState, aFirst + 1)}; }

/// The place in the slots that a script's number means.
template <class T>
size_t SlotAt(lua_State *aState, const Slots<T> &aSlots, const char *aKind)
{
    // Number 3 means slot 2. The range is checked before the slot is looked at, and an emptied
    // slot counts as missing. Once a later thing has taken that slot, the old number means the new
    // thing.
    const lua_Integer number = luaL_checkinteger(aState, 2);
    if (number < 1 || size_t(number) > aSlots.Size() || !aSlots[size_t(number - 1)])
        luaL_argerror(aState, 2, lua_pushfstring(aState, "there is no %s %I", aKind, number));
    return size_t(number - 1);
}

int New(lua_State *aState)
{
    CROWD.Push(aState, lua_isnoneornil(aState, 1) ? 0.5 : PositiveAt(aState, 1));
    return 1;
}

int Add(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    const glm::dvec2 place = PlaceAt(aState, 2);
    const double radius = PositiveAt(aState, 4), speed = PositiveAt(aState, 5);
    // The slot counts from 0 and the script's number from 1. It may be one that a removed agent
    // had before.
    lua_pushinteger(aState, lua_Integer(crowd.Agents.Add({place, place, radius, speed})) + 1);
    return 1;
}

int Remove(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    crowd.Agents.Remove(SlotAt(aState, crowd.Agents, "agent"));
    return 0;
}

int Go(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    // A wrong agent number or coordinate raises an error before the goal changes.
    crowd.Agents[SlotAt(aState, crowd.Agents, "agent")]->Goal = PlaceAt(aState, 3);
    return 0;
}

int AddWall(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    lua_pushinteger(aState, lua_Integer(crowd.Walls.Add({PlaceAt(aState, 2), PlaceAt(aState, 4)})) + 1);
    return 1;
}

int RemoveWall(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    crowd.Walls.Remove(SlotAt(aState, crowd.Walls, "wall"));
    return 0;
}

int Step(lua_State *aState)
{
    Crowd &crowd = CROWD.At(aState);
    // A step of 0 seconds is allowed, a negative one is not.
    const double seconds = NumberAt(aState, 2);
    luaL_argcheck(aState, seconds >= 0, 2, "must not be below 0");
    crowd.Step(seconds);
    return 0;
}

/// Fills the table that the script gave, or else a new one: x and y of agent 1, x and y of agent 2, and so on.
template <glm::dvec2 Crowd::Agent::*Member>
int Read(lua_State *aState)
{
    const Crowd &crowd = CROWD.At(aState);
    // A missing second argument becomes nil, and further ones are dropped, so that the table ends
    // up on top as the result.
    lua_settop(aState, 2);
    if (lua_isnil(aState, 2))
    {
        lua_createtable(aState, int(crowd.Agents.Size() * 2), 0);
        lua_replace(aState, 2);
    }
    luaL_checktype(aState, 2, LUA_TTABLE);
    lua_Integer place = 0;
    for (size_t i = 0; i < crowd.Agents.Size(); ++i)
        for (const int axis : {0, 1})
        {
            // A removed agent gives false twice instead of leaving a gap, so agent n stays at 2n -
            // 1 and 2n: agent 3 is at 5 and 6 whatever became of agents 1 and 2. Entries of a
            // given table beyond the last slot stay as they were.
            const auto &agent = crowd.Agents[i];
            if (agent) lua_pushnumber(aState, ((*agent).*Member)[axis]);
            else lua_pushboolean(aState, false);
            lua_rawseti(aState, 2, ++place);
        }
    return 1;
}
}
}

int luaopen_rvo(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg methods[] = {{"add", LuaEntry<Add>},
                                {"remove", LuaEntry<Remove>},
                                {"go", LuaEntry<Go>},
                                {"addWall", LuaEntry<AddWall>},
                                {"removeWall", LuaEntry<RemoveWall>},
                                {"step", LuaEntry<Step>},
                                {"positions", LuaEntry<Read<&Crowd::Agent::Place>>},
                                {"velocities", LuaEntry<Read<&Crowd::Agent::Velocity>>},
                                {nullptr, nullptr}};
    const luaL_Reg functions[] = {{"new", LuaEntry<New>}, {nullptr, nullptr}};
    // The class is opened before the library is handed out, so new can't run ahead of it.
    CROWD.Open(aState, methods);
    luaL_newlib(aState, functions);
    return 1;
}
