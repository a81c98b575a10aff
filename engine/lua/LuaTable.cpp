/*
 * Reads and writes a script's table from the host. Each operation goes through `With`, which does
 * nothing for an empty or closed table and otherwise runs the work under `Protect`, where the
 * stack starts empty. `Has`, `Read` and `Write` first let `PushPlace` walk to the table that holds
 * the key.
 */
#include "engine/lua/LuaTable.h"

#include "engine/core/Describe.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

namespace Engine
{
static const auto description = Describe<LuaTable>("Engine.LuaTable");

namespace
{
/// Puts the table that holds the last name of the path, and that name. False if there is no such table, unless it is to
/// be made.
bool PushPlace(const LuaReference &aTable, const Value &aKey, bool aMake)
{
    lua_State *state = aTable.Push();
    const auto *path = aKey.If<std::string>();
    if (!path)
    {
        Push(state, aKey);
        return true;
    }
    std::string_view rest = *path;
    // For "A.B.C" it steps into A, then B, and leaves "C" as the key. At the start of each round
    // only the current table is on the stack.
    for (size_t dot; (dot = rest.find('.')) != rest.npos; rest.remove_prefix(dot + 1))
    {
        lua_pushlstring(state, rest.data(), dot);
        lua_pushvalue(state, -1);
        // Whatever isn't a table counts as missing, so with `aMake` a number in the middle of a
        // path gives way to a new table.
        if (lua_gettable(state, -3) != LUA_TTABLE)
        {
            // What is left on the stack here goes when the protected call ends.
            if (!aMake) return false;
            lua_pop(state, 1);
            lua_createtable(state, 0, 1);
            lua_pushvalue(state, -2);
            lua_pushvalue(state, -2);
            // The stack is table, name, new table, name, new table; the upper pair is stored and
            // the lower one is left for the step down.
            lua_settable(state, -5);
        }
        lua_replace(state, -3);
        lua_pop(state, 1);
    }
    lua_pushlstring(state, rest.data(), rest.size());
    return true;
}

/// Runs the function where Lua may fail, for instance in a script's own way of indexing.
template <class F>
void With(const LuaTable &aTable, F &&aFunction)
{
    if (!aTable) return;
    lua_State *state = aTable.Reference()->Push();
    lua_pop(state, 1);
    const LuaStack stack(state);
    Protect(state, [&] { aFunction(state); });
}
}

bool operator==(const LuaTable &aLeft, const LuaTable &aRight)
{
    // The first test also makes two empty ones equal; the second finds separate references to one
    // table.
    return aLeft.mReference == aRight.mReference ||
           (aLeft.mReference && aRight.mReference && *aLeft.mReference == *aRight.mReference);
}

bool LuaTable::Has(const Value &aKey) const
{
    bool has = false;
    With(*this,
         [&](lua_State *aState) { has = PushPlace(*mReference, aKey, false) && lua_gettable(aState, -2) != LUA_TNIL; });
    return has;
}

bool LuaTable::Read(const Value &aKey, const Type &aType, void *aTarget) const
{
    bool found = false;
    With(*this,
         [&](lua_State *aState)
         {
             found = PushPlace(*mReference, aKey, false) && lua_gettable(aState, -2) != LUA_TNIL &&
                     Engine::Read(aState, -1, aType, aTarget);
         });
    return found;
}

void LuaTable::Write(const Value &aKey, const Type &aType, const void *aSource)
{
    With(*this,
         [&](lua_State *aState)
         {
             PushPlace(*mReference, aKey, true);
             Push(aState, aType, aSource);
             lua_settable(aState, -3);
         });
}

void LuaTable::CopyTo(const LuaTable &aOther) const
{
    if (!aOther) return;
    With(*this,
         [&](lua_State *aState)
         {
             // Index 1 is the target and 2 the source. A target of another environment comes as
             // nil, and the first write to it throws `LuaError`.
             aOther.mReference->PushTo(aState);
             mReference->Push();
             for (lua_pushnil(aState); lua_next(aState, 2);)
             {
                 // `lua_next` needs the key again, so a copy goes below the value and is used up
                 // by the write.
                 lua_pushvalue(aState, -2);
                 lua_insert(aState, -2);
                 lua_settable(aState, 1);
             }
         });
}

int64_t LuaTable::Length() const
{
    int64_t length = 0;
    With(*this,
         [&](lua_State *aState)
         {
             mReference->Push();
             // Heeds a script's `__len`, and fails if that doesn't give a whole number.
             length = luaL_len(aState, -1);
         });
    return length;
}
}
