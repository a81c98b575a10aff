#include "native/Native.h"
#include "native/modules/Assignment.h"
#include "native/modules/LuaClass.h"

#include <cmath>

namespace Native
{
namespace
{
/// Beyond this, sums and differences of costs would no longer be sure to be numbers.
constexpr double GREATEST_COST = 1e100;

/// Puts a row of the costs on the stack, and gives its length.
lua_Integer PushRow(lua_State *aState, lua_Integer aRow)
{
    if (lua_rawgeti(aState, 1, aRow) != LUA_TTABLE)
        luaL_argerror(aState, 1, lua_pushfstring(aState, "row %I must be a table", aRow));
    return lua_Integer(lua_rawlen(aState, -1));
}

/// Reads the cost at the place of the row on top of the stack. False if the pair is forbidden.
bool ReadCost(lua_State *aState, lua_Integer aRow, lua_Integer aColumn, double &aCost)
{
    const int type = lua_rawgeti(aState, -1, aColumn);
    aCost = lua_tonumber(aState, -1);
    const bool isForbidden = type == LUA_TBOOLEAN && !lua_toboolean(aState, -1);
    lua_pop(aState, 1);
    if (isForbidden) return false;
    if (type != LUA_TNUMBER || !(std::abs(aCost) <= GREATEST_COST))
        luaL_argerror(aState, 1,
                      lua_pushfstring(aState,
                                      "column %I of row %I must be a number, or false where the pair is forbidden",
                                      aColumn, aRow));
    return true;
}

/// Assigns at the lowest sum of costs times the sign, and pushes each row's column or false, and the sum.
int Solve(lua_State *aState, double aSign)
{
    luaL_checktype(aState, 1, LUA_TTABLE);
    lua_settop(aState, 1);
    const auto rows = lua_Integer(lua_rawlen(aState, 1));
    const lua_Integer columns = rows > 0 ? PushRow(aState, 1) : 0;
    lua_settop(aState, 1);

    Assignment assignment{size_t(rows), size_t(columns)};
    double cost = 0;
    for (lua_Integer row = 1; row <= rows; ++row)
    {
        const lua_Integer length = PushRow(aState, row);
        if (length != columns)
            luaL_argerror(aState, 1,
                          lua_pushfstring(aState, "row %I has %I columns, but row 1 has %I", row, length, columns));
        for (lua_Integer column = 1; column <= columns; ++column)
            if (ReadCost(aState, row, column, cost))
                assignment.SetCost(size_t(row - 1), size_t(column - 1), cost * aSign);
        lua_pop(aState, 1);
    }

    const std::vector<size_t> columnOf = assignment.Solve();
    double sum = 0;
    lua_createtable(aState, int(rows), 0);
    for (lua_Integer row = 1; row <= rows; ++row)
    {
        const size_t column = columnOf[size_t(row - 1)];
        if (column == Assignment::NONE) lua_pushboolean(aState, false);
        else
        {
            PushRow(aState, row);
            ReadCost(aState, row, lua_Integer(column + 1), cost);
            lua_pop(aState, 1);
            sum += cost;
            lua_pushinteger(aState, lua_Integer(column + 1));
        }
        lua_rawseti(aState, 2, row);
    }
    lua_pushnumber(aState, sum);
    return 2;
}

int Minimum(lua_State *aState) { return Solve(aState, 1); }
int Maximum(lua_State *aState) { return Solve(aState, -1); }
}
}

int luaopen_kuhnmunkres(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg functions[] = {{"minimum", LuaEntry<Minimum>}, {"maximum", LuaEntry<Maximum>}, {nullptr, nullptr}};
    luaL_newlib(aState, functions);
    return 1;
}
