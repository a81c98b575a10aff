/*
 * Lets scripts open SQLite databases, run statements with bound values and read rows as tables.
 * The methods run, row and rows all begin alike: they prepare the statement, demand one value for
 * each placeholder and bind them in order. The first two finish with the statement before they
 * return, while rows hands it to the script as an iterator that steps on each call. Such an
 * iterator ends its statement after the last row, or when the loop over it is left.
 */
#include "native/Native.h"
#include "native/database/Connection.h"
#include "native/modules/LuaClass.h"

#include <sqlite3.h>

namespace Native
{
namespace
{
constexpr LuaClass<std::shared_ptr<Connection>> DATABASE{"SQLite database"};
constexpr LuaClass<Run> ROWS{"rows of an SQLite database"};

void Bind(lua_State *aState, Statement &aStatement, int aIndex, int aArgument)
{
    // Nil binds nothing, since SQLite takes a placeholder without a value as NULL. Booleans become
    // 1 or 0, and integers stay apart from floats, so that 1 and 1.0 arrive as different types.
    switch (lua_type(aState, aArgument))
    {
    case LUA_TNIL: return;
    case LUA_TBOOLEAN: return aStatement.Bind(aIndex, int64_t(lua_toboolean(aState, aArgument)));
    case LUA_TNUMBER:
        if (lua_isinteger(aState, aArgument)) return aStatement.Bind(aIndex, int64_t(lua_tointeger(aState, aArgument)));
        return aStatement.Bind(aIndex, double(lua_tonumber(aState, aArgument)));
    case LUA_TSTRING: return aStatement.BindText(aIndex, TextAt(aState, aArgument));
    default: luaL_typeerror(aState, aArgument, "nil, boolean, number or string");
    }
}

/// The arguments are the database, the statement and its values.
Run Begin(lua_State *aState)
{
    const auto &connection = DATABASE.At(aState);
    const std::string_view sql = TextAt(aState, 2);
    Run run(connection, sql);
    Statement &statement = *run.Current();
    // A nil at the end counts as a value too, as it takes a place on the stack.
    const int count = lua_gettop(aState) - 2;
    if (count != statement.Placeholders())
        luaL_error(aState, "%d values were given for %d placeholders in \"%s\"", count, statement.Placeholders(),
                   sql.data());
    // Placeholders count from 1, and the first value is argument 3, behind the database and the
    // statement.
    for (int index = 1; index <= count; ++index) Bind(aState, statement, index, index + 2);
    return run;
}

void PushColumn(lua_State *aState, sqlite3_stmt *aRow, int aColumn)
{
    // The type has to be asked before a value is fetched, because SQLite may convert the value
    // then and leaves the type undefined.
    switch (sqlite3_column_type(aRow, aColumn))
    {
    case SQLITE_INTEGER: lua_pushinteger(aState, sqlite3_column_int64(aRow, aColumn)); break;
    case SQLITE_FLOAT: lua_pushnumber(aState, sqlite3_column_double(aRow, aColumn)); break;
    case SQLITE_NULL: lua_pushnil(aState); break;
    case SQLITE_BLOB:
    {
        // The length is asked after the bytes, the order that SQLite wants. For a blob without
        // bytes the pointer is null and the length 0, which makes an empty string.
        const auto *bytes = static_cast<const char *>(sqlite3_column_blob(aRow, aColumn));
        lua_pushlstring(aState, bytes, size_t(sqlite3_column_bytes(aRow, aColumn)));
        break;
    }
    default:
    {
        const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(aRow, aColumn));
        lua_pushlstring(aState, text, size_t(sqlite3_column_bytes(aRow, aColumn)));
    }
    }
}

/// A table of the next row's values under the names of their columns, or nil after the last.
int PushRow(lua_State *aState, Statement &aStatement)
{
    if (!aStatement.Step())
    {
        lua_pushnil(aState);
        return 1;
    }
    const auto &names = aStatement.Names();
    lua_createtable(aState, 0, int(names.size()));
    // A NULL sets its name to nil, so the table has no such key. Of two columns with the same name
    // the later one stays.
    for (int column = 0; const char *name : names)
    {
        PushColumn(aState, aStatement.Row(), column++);
        lua_setfield(aState, -2, name);
    }
    return 1;
}

int Open(lua_State *aState)
{
    const char *path = luaL_checkstring(aState, 1);
    // The position in this list is what luaL_checkoption returns, so 0 stands for "read"; the null
    // ends the list.
    const char *const modes[] = {"read", "write", nullptr};
    // Scripts hand on all that `GetDBPath` gives, which also tells whether the file is an update's.
    const bool isRead = lua_isboolean(aState, 2) || luaL_checkoption(aState, 2, "read", modes) == 0;
    // A boolean opens the packaged database whether it is true or false. Only "write" leads to the
    // other kind.
    DATABASE.Push(aState, std::make_shared<Connection>(isRead ? Database::Packaged(path)
                                                              : Database(path, Database::EAccess::CREATE)));
    return 1;
}

int RunStatement(lua_State *aState)
{
    // Rows that the statement gives are dropped, but it is stepped to its end, as it may do its
    // work row by row.
    Run run = Begin(aState);
    while (run.Current()->Step()) continue;
    return 0;
}

int Row(lua_State *aState)
{
    // Steps once at most. Further rows are never fetched, and the run goes with this scope.
    Run run = Begin(aState);
    return PushRow(aState, *run.Current());
}

int NextRow(lua_State *aState)
{
    // The rows come as an upvalue, so what a for loop passes as arguments doesn't matter. Without
    // a current statement there is no result, which ends such a loop.
    Run &run = ROWS.At(aState, lua_upvalueindex(1));
    if (!run.Current()) return 0;
    PushRow(aState, *run.Current());
    // Ends the statement right after the last row instead of waiting for the script to close or
    // collect the rows.
    if (lua_isnil(aState, -1)) run.End();
    return 1;
}

int Rows(lua_State *aState)
{
    ROWS.Push(aState, Begin(aState));
    const int rows = lua_gettop(aState);
    // A for loop takes four values: the iterator, a state and a first control value, both unused
    // here, and a value to close. The same rows serve as the iterator's upvalue and as the last of
    // them.
    lua_pushvalue(aState, rows);
    lua_pushcclosure(aState, LuaEntry<NextRow>, 1);
    lua_pushnil(aState);
    lua_pushnil(aState);
    lua_pushvalue(aState, rows);
    return 4; // the last one is closed when a loop over the rows is left
}

int EndRows(lua_State *aState)
{
    // Lua also calls this after a loop that ran to its end, where NextRow has ended the rows
    // already.
    ROWS.At(aState).End();
    return 0;
}

int Close(lua_State *aState)
{
    DATABASE.At(aState)->Close();
    return 0;
}
}
}

int luaopen_SQLite3(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg methods[] = {{"run", LuaEntry<RunStatement>},
                                {"row", LuaEntry<Row>},
                                {"rows", LuaEntry<Rows>},
                                {"close", LuaEntry<Close>},
                                {nullptr, nullptr}};
    const luaL_Reg functions[] = {{"open", LuaEntry<Open>}, {nullptr, nullptr}};
    DATABASE.Open(aState, methods);
    ROWS.Open(aState);
    // Opening the class comes first, because it puts the table under this address that receives
    // __close. The table stays below the library on the stack, and only the top is returned.
    lua_rawgetp(aState, LUA_REGISTRYINDEX, &ROWS);
    lua_pushcfunction(aState, LuaEntry<EndRows>);
    lua_setfield(aState, -2, "__close");
    luaL_newlib(aState, functions);
    return 1;
}
