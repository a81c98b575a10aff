/*
 * Gives scripts random generators that repeat their numbers for the same seed. A script makes one
 * from a seed and a stream, or from a text that state gave earlier, and then draws integers,
 * fractions, shuffled lists or weighted choices from it. Each draw moves the generator on, so the
 * same calls in the same order are needed to get the same results.
 */
#include "native/Native.h"
#include "native/modules/LuaClass.h"
#include "native/modules/Random.h"

#include <limits>

namespace Native
{
namespace
{
constexpr LuaClass<Random> RANDOM{"RNG"};

int New(lua_State *aState)
{
    // A negative seed or stream is fine: -1 becomes the highest unsigned number.
    const auto seed = uint64_t(luaL_checkinteger(aState, 1)), stream = uint64_t(luaL_optinteger(aState, 2, 0));
    RANDOM.Push(aState, seed, stream);
    return 1;
}

int Restore(lua_State *aState)
{
    const auto random = Random::FromText(TextAt(aState, 1));
    // Text of the wrong length, with other signs than hexadecimal digits, or of a state of nothing
    // but zeros gives no generator.
    luaL_argcheck(aState, random.has_value(), 1, "must be a text that state() gave");
    RANDOM.Push(aState, *random);
    return 1;
}

int State(lua_State *aState) { return PushText(aState, RANDOM.At(aState).ToText()); }

int Integer(lua_State *aState)
{
    Random &random = RANDOM.At(aState);
    // For -3 to 3 the draw goes up to 6. A draw of 4 is added to -3 without signs, wraps around
    // and gives 1.
    const lua_Integer lowest = luaL_checkinteger(aState, 2), highest = luaL_checkinteger(aState, 3);
    luaL_argcheck(aState, lowest <= highest, 3, "the highest number is below the lowest");
    // Without signs, so that the widest range fits too.
    lua_pushinteger(aState, lua_Integer(uint64_t(lowest) + random.UpTo(uint64_t(highest) - uint64_t(lowest))));
    return 1;
}

int Number(lua_State *aState)
{
    lua_pushnumber(aState, RANDOM.At(aState).Fraction());
    return 1;
}

int Shuffle(lua_State *aState)
{
    Random &random = RANDOM.At(aState);
    luaL_checktype(aState, 2, LUA_TTABLE);
    lua_settop(aState, 2);
    // From the end down, each place swaps with one drawn from 1 up to itself. It must be able to
    // draw itself: three items then have 3 * 2 = 6 ways to go, one for each order.
    for (auto last = lua_Integer(lua_rawlen(aState, 2)); last > 1; --last)
    {
        const auto other = lua_Integer(random.UpTo(uint64_t(last - 1))) + 1;
        // Both values are on the stack before either is written. The upper one, from the other
        // place, goes to the last.
        lua_rawgeti(aState, 2, last);
        lua_rawgeti(aState, 2, other);
        lua_rawseti(aState, 2, last);
        lua_rawseti(aState, 2, other);
    }
    return 1;
}

uint64_t WeightAt(lua_State *aState, lua_Integer aPlace)
{
    // Accepts what Lua itself converts to an integer, such as 2.0, but not 2.5.
    int isInteger = 0;
    lua_rawgeti(aState, 2, aPlace);
    const lua_Integer weight = lua_tointegerx(aState, -1, &isInteger);
    lua_pop(aState, 1);
    if (!isInteger || weight < 0)
        luaL_argerror(aState, 2, lua_pushfstring(aState, "weight %I must be a whole number from 0 on", aPlace));
    return uint64_t(weight);
}

int Choose(lua_State *aState)
{
    Random &random = RANDOM.At(aState);
    luaL_checktype(aState, 2, LUA_TTABLE);
    const auto count = lua_Integer(lua_rawlen(aState, 2));
    uint64_t sum = 0;
    for (lua_Integer place = 1; place <= count; ++place)
    {
        const uint64_t weight = WeightAt(aState, place);
        // Compares with the room that is left, since the sum itself would wrap around unnoticed.
        luaL_argcheck(aState, weight <= std::numeric_limits<uint64_t>::max() - sum, 2, "the weights are too great");
        sum += weight;
    }
    luaL_argcheck(aState, sum > 0, 2, "needs a weight above 0");

    // With weights 2, 0 and 3 the draw is from 0 to 4. A draw of 2 uses up the first weight,
    // passes the 0 and stops at place 3. A weight of 0 is never chosen, and since the draw is
    // below the sum, the walk ends within the list.
    uint64_t rest = random.UpTo(sum - 1);
    lua_Integer place = 1;
    for (uint64_t weight; rest >= (weight = WeightAt(aState, place)); ++place) rest -= weight;
    lua_pushinteger(aState, place);
    return 1;
}
}
}

int luaopen_rng(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg methods[] = {{"integer", LuaEntry<Integer>}, {"number", LuaEntry<Number>},
                                {"shuffle", LuaEntry<Shuffle>}, {"choose", LuaEntry<Choose>},
                                {"state", LuaEntry<State>},     {nullptr, nullptr}};
    const luaL_Reg functions[] = {{"new", LuaEntry<New>}, {"restore", LuaEntry<Restore>}, {nullptr, nullptr}};
    RANDOM.Open(aState, methods);
    luaL_newlib(aState, functions);
    return 1;
}
