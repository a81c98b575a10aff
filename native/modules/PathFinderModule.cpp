/*
 * Lets Lua scripts make path finders, set up their maps and ask them for ways. Each method gets
 * its object back from argument 1 through PATH_FINDER, checks the other arguments, calls the
 * PathFinder or its Grid and pushes the answer. Cells are pairs of x and y counted from 1 on both
 * sides, so no shift is needed, and ways are flat lists of such pairs. The metatable must be open
 * before New runs, which luaopen_pathfinder sees to.
 */
#include "native/Native.h"
#include "native/modules/LuaClass.h"
#include "native/modules/PathFinder.h"

namespace Native
{
namespace
{
constexpr LuaClass<PathFinder> PATH_FINDER{"PathFinder"};

int New(lua_State *aState)
{
    const lua_Integer width = luaL_checkinteger(aState, 1), height = luaL_checkinteger(aState, 2);
    const lua_Integer neighbours = luaL_optinteger(aState, 3, 8);
    // The sides are checked before they are multiplied, so the product is at most 16384 * 16384 =
    // 268435456 and can't overflow. A map of 16384 by 1024 has exactly 16777216 cells and still
    // passes.
    luaL_argcheck(aState, width >= 1 && width <= Grid::GREATEST_SIDE, 1, "must be from 1 to 16384");
    luaL_argcheck(aState, height >= 1 && height <= Grid::GREATEST_SIDE, 2, "must be from 1 to 16384");
    luaL_argcheck(aState, width * height <= Grid::MOST_CELLS, 2, "there can be no more than 16777216 cells");
    luaL_argcheck(aState, neighbours == 4 || neighbours == 8, 3, "must be 4 or 8");
    PATH_FINDER.Push(aState, int32_t(width), int32_t(height), neighbours == 8);
    return 1;
}

/// Reads x and y.
Cell CellAt(lua_State *aState, const Grid &aGrid, int aFirst)
{
    // The comparison is made on Lua's wide integers. If they were cut to 32 bits first, 4294967297
    // would become 1 and pass.
    const lua_Integer x = luaL_checkinteger(aState, aFirst), y = luaL_checkinteger(aState, aFirst + 1);
    if (x < 1 || x > aGrid.Width())
        luaL_argerror(aState, aFirst, lua_pushfstring(aState, "%I is not from 1 to %d", x, aGrid.Width()));
    if (y < 1 || y > aGrid.Height())
        luaL_argerror(aState, aFirst + 1, lua_pushfstring(aState, "%I is not from 1 to %d", y, aGrid.Height()));
    return {int32_t(x), int32_t(y)};
}

/// For the cell of the second and third arguments, or from there to the corner that may follow.
int SetCost(lua_State *aState, int aCorner, uint8_t aCost)
{
    Grid &grid = PATH_FINDER.At(aState).Map;
    const Cell first = CellAt(aState, grid, 2);
    // Without a corner, both ends are the same cell and just that one is set.
    const Cell last = lua_isnoneornil(aState, aCorner) ? first : CellAt(aState, grid, aCorner);
    // Corners in the wrong order are refused, not swapped: from (5, 5) to (3, 8) is an error even
    // though 8 is after 5.
    luaL_argcheck(aState, first.X <= last.X, aCorner, "is before the first corner");
    luaL_argcheck(aState, first.Y <= last.Y, aCorner + 1, "is before the first corner");
    grid.SetCost(first, last, aCost);
    return 0;
}

int SetCost(lua_State *aState)
{
    // Done for its check alone. A script that writes a dot for the colon then hears about argument
    // 1, not about a cost missing at argument 4.
    PATH_FINDER.At(aState);
    const lua_Integer cost = luaL_checkinteger(aState, 4);
    // 0 is refused because the search takes it for a cell that can't be entered; blocking has its
    // own method.
    luaL_argcheck(aState, cost >= 1 && cost <= UINT8_MAX, 4, "must be from 1 to 255");
    return SetCost(aState, 5, uint8_t(cost));
}

// No cost stands between the cells here, so the corner begins at argument 4 where setCost has it
// at 5.
int Block(lua_State *aState) { return SetCost(aState, 4, Grid::BLOCKED); }

int Cost(lua_State *aState)
{
    const Grid &grid = PATH_FINDER.At(aState).Map;
    const uint8_t cost = grid.Cost(CellAt(aState, grid, 2));
    // A blocked cell gives nil, so a script can't take it for a cheap one.
    if (cost == Grid::BLOCKED) lua_pushnil(aState);
    else lua_pushinteger(aState, cost);
    return 1;
}

/// As a list: x and y of the first cell, x and y of the second, and so on.
void PushCells(lua_State *aState, const std::vector<Cell> &aCells)
{
    // Room for two numbers a cell is made at once, so the table needn't grow while it is filled.
    lua_createtable(aState, int(aCells.size() * 2), 0);
    lua_Integer place = 0;
    for (const Cell &cell : aCells)
    {
        lua_pushinteger(aState, cell.X);
        // This takes the number off the stack, so the table is at -2 again for the next one. Cells
        // (3, 4) and (4, 4) give {3, 4, 4, 4}.
        lua_rawseti(aState, -2, ++place);
        lua_pushinteger(aState, cell.Y);
        lua_rawseti(aState, -2, ++place);
    }
}

int PushWay(lua_State *aState, const PathFinder::Way &aWay)
{
    PushCells(aState, aWay.Cells);
    lua_pushnumber(aState, aWay.Cost);
    return 2;
}

int Find(lua_State *aState)
{
    PathFinder &finder = PATH_FINDER.At(aState);
    const auto way = finder.Find(CellAt(aState, finder.Map, 2), CellAt(aState, finder.Map, 4));
    // That there is no way is an answer and not an error: the script gets a single nil in place of
    // list and cost.
    if (way) return PushWay(aState, *way);
    lua_pushnil(aState);
    return 1;
}

int FindNearest(lua_State *aState)
{
    PathFinder &finder = PATH_FINDER.At(aState);
    // This needs no nil: where nothing nearer can be reached, the list holds the first cell alone
    // and the cost is 0.
    return PushWay(aState, finder.FindNearest(CellAt(aState, finder.Map, 2), CellAt(aState, finder.Map, 4)));
}

int Straighten(lua_State *aState)
{
    const Grid &grid = PATH_FINDER.At(aState).Map;
    luaL_checktype(aState, 2, LUA_TTABLE);
    const auto length = lua_Integer(lua_rawlen(aState, 2));
    std::vector<Cell> way;
    for (lua_Integer place = 1; place <= length; place += 2)
    {
        int hasX = 0, hasY = 0;
        lua_rawgeti(aState, 2, place);
        lua_rawgeti(aState, 2, place + 1);
        // These calls raise no error themselves but report through hasX and hasY, so the message
        // below can name the places. In a list of odd length the last y is read as nil and fails
        // in the same way.
        const lua_Integer x = lua_tointegerx(aState, -2, &hasX), y = lua_tointegerx(aState, -1, &hasY);
        lua_pop(aState, 2);
        const bool isCell = hasX && hasY && x >= 1 && x <= grid.Width() && y >= 1 && y <= grid.Height();
        if (!isCell)
            luaL_argerror(aState, 2,
                          lua_pushfstring(aState, "places %I and %I are no cell's x and y", place, place + 1));
        way.push_back({int32_t(x), int32_t(y)});
    }
    PushCells(aState, grid.Straighten(way));
    return 1;
}
}
}

int luaopen_pathfinder(lua_State *aState)
{
    using namespace Native;
    // SetCost has two overloads; the parameter type of LuaEntry picks the one that takes only the
    // state.
    const luaL_Reg methods[] = {{"setCost", LuaEntry<SetCost>},
                                {"block", LuaEntry<Block>},
                                {"cost", LuaEntry<Cost>},
                                {"find", LuaEntry<Find>},
                                {"findNearest", LuaEntry<FindNearest>},
                                {"straighten", LuaEntry<Straighten>},
                                {nullptr, nullptr}};
    const luaL_Reg functions[] = {{"new", LuaEntry<New>}, {nullptr, nullptr}};
    PATH_FINDER.Open(aState, methods);
    // The macro takes the table's size from the array's type, so `functions` must be an array and
    // not a pointer.
    luaL_newlib(aState, functions);
    return 1;
}
