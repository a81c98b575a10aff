/*
 * Walks depth first through what Lua's globals, loaded modules and registry reach, and adds up the
 * size. Enter takes the value on top of a Lua stack and, if it is new to the walk, leaves it there
 * and opens it in mOpen. Next then moves the innermost open thing on to its next child, or closes
 * it and clears its part of the stack. Between steps a thing's position lies on the Lua stack and
 * in its Open entry. A weak table at the bottom of the stack records each opened thing, so that
 * Ended can later tell which were collected.
 */
#include "client/console/LuaHeap.h"

#include "engine/lua/Box.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/lua/LuaLink.h"

#include <algorithm>

namespace Quillmark::Framework
{
using namespace Engine;

namespace
{
/// Lies at the bottom of each stack that the walk uses.
constexpr int THINGS = 1;

// What Lua 5.4 takes for each, in bytes.
constexpr int64_t TABLE = 56, ITEM = 16, ENTRY = 32, FUNCTION = 32, VARIABLE = 40, ROUTINE = 1024, USERDATA = 40;

// An address tells things apart only while none is freed and its memory used again, so keys are
// compared within a walk, while the collector stands still.
uint64_t KeyAt(lua_State *aState, int aIndex) { return reinterpret_cast<uint64_t>(lua_topointer(aState, aIndex)); }

/// Tables, functions, userdata and coroutines: what can hold others.
bool IsThing(int aType) { return aType >= LUA_TTABLE; }

/// A function of the host's that holds nothing, nor takes any memory.
bool IsBare(lua_State *aState)
{
    if (!lua_iscfunction(aState, -1)) return false;
    // lua_getupvalue pushes a value only if there is one, so the pop depends on its result and the
    // stack ends as it began.
    const bool holds = lua_getupvalue(aState, -1, 1);
    if (holds) lua_pop(aState, 1);
    return !holds;
}

// Keeps the collector stopped for as long as it lives, also when an exception leaves the scope.
class NoCollection
{
public:
    explicit NoCollection(lua_State *aState) : mState(aState), mWasOn(lua_gc(aState, LUA_GCISRUNNING))
    {
        lua_gc(mState, LUA_GCSTOP);
    }
    ~NoCollection()
    {
        // A collector that was stopped before stays stopped.
        if (mWasOn) lua_gc(mState, LUA_GCRESTART);
    }
    NoCollection(const NoCollection &) = delete;

private:
    lua_State *mState;
    bool mWasOn;
};
}

std::vector<uint32_t> LuaHeap::Things::Ended() const
{
    // Without a table nothing can be looked up, so all the numbers count as ended.
    if (!All) return Numbers;
    std::vector<uint32_t> ended;
    lua_State *state = All.Reference()->Push();
    for (size_t i = 0; i < Numbers.size(); ++i)
    {
        // Slot i + 1 belongs to Numbers[i], and the collector clears the slots of what it frees.
        // With the numbers 4, 9 and 12 and an empty second slot, the result is 9.
        if (lua_rawgeti(state, -1, lua_Integer(i + 1)) == LUA_TNIL) ended.push_back(Numbers[i]);
        lua_pop(state, 1);
    }
    lua_pop(state, 1);
    return ended;
}

int64_t LuaHeap::Walk(LuaEnvironment &aEnvironment, const Things &aPrevious)
{
    int64_t size = 0;
    const NoCollection pause(aEnvironment.State()); // a collection would call scripts amid the walk
    Protect(aEnvironment.State(),
            [&]
            {
                lua_State *state = aEnvironment.State();
                // Room for a quarter more than last time, so 1000 earlier things give 1250 slots
                // and the table seldom has to grow during the walk.
                lua_createtable(state, int(aPrevious.Numbers.size() + aPrevious.Numbers.size() / 4), 0);
                lua_pushvalue(state, THINGS);
                mThings.All = LuaTable(std::make_shared<const LuaReference>(state));
                // The mode "v" makes the values weak: the record must not keep alive what it is to
                // report as ended.
                lua_createtable(state, 0, 1);
                lua_pushliteral(state, "v");
                lua_setfield(state, -2, "__mode");
                lua_setmetatable(state, THINGS);
                // Both records are marked as seen before the walk begins, so that they don't count
                // among what scripts hold.
                for (const LuaTable &own : {mThings.All, aPrevious.All})
                    if (own) mWalk.Pass(reinterpret_cast<uint64_t>(own.Reference()->Identity()));
                size = WalkAll(state);
            });
    return size;
}

int64_t LuaHeap::WalkAll(lua_State *aState)
{
    lua_getfield(aState, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    const int loaded = lua_gettop(aState);
    std::vector<std::string> names;
    for (lua_pushnil(aState); lua_next(aState, loaded); lua_pop(aState, 1))
    {
        const int kind = lua_type(aState, -1);
        // Keys that aren't strings must be skipped before lua_tostring, which would turn a number
        // into a string in place and so confuse lua_next.
        if (lua_type(aState, -2) != LUA_TSTRING || (kind != LUA_TTABLE && kind != LUA_TFUNCTION)) continue;
        names.emplace_back(lua_tostring(aState, -2));
        mWalk.Expect(KeyAt(aState, -1));
        // LookAtMeta finds a class's name here by address. Where two names lead to one module, the
        // later one stays.
        mModules[KeyAt(aState, -1)] = names.back();
    }
    // lua_next has no fixed order. Sorted names give each walk the same order, and so the same
    // module the first claim on what several share.
    std::ranges::sort(names);

    int64_t size = 0;
    // Expects the value on top of the stack. Enter removes it if there is nothing to open,
    // otherwise Next does so at the end, so the stack is level after each root.
    const auto walk = [&](const std::string &aName)
    {
        mWalk.Path = "[Lua]" + aName;
        if (Enter(aState)) size += mWalk.Run();
    };
    lua_pushglobaltable(aState); // first, or the client's classes would count as the first module's that uses them
    walk(LUA_GNAME);
    for (const std::string &name : names)
    {
        lua_pushstring(aState, name.c_str());
        lua_rawget(aState, loaded);
        walk(name);
    }
    // The registry also leads to the globals and the loaded modules. As it comes last, those are
    // known by now and only the rest goes by this name.
    lua_pushvalue(aState, LUA_REGISTRYINDEX);
    walk("host");
    return size;
}

bool LuaHeap::Next()
{
    // Enter may add to mOpen and so invalidate this reference. That is why the methods below
    // return as soon as Enter gives true and touch the entry no more.
    Open &open = mOpen.back();
    switch (open.Type)
    {
    case LUA_TTABLE:
        if (NextEntry(open)) return true;
        break;
    case LUA_TFUNCTION:
        if (NextVariable(open)) return true;
        break;
    default:
        if (NextLocal(open)) return true;
    }
    const Open done = mOpen.back();
    mOpen.pop_back();
    // Drops the thing with all that its loop has left above it, such as a metatable that was known
    // already. The key of the table around it is on top again, as lua_next needs it.
    lua_settop(done.State, done.Place - 1);
    // The extra stack is itself a value on the stack of the thing around, which kept it alive
    // until now.
    if (done.HasOwnStack) lua_pop(mOpen.back().State, 1);
    return false;
}

// The value on top is used up if this gives false. If it gives true, something has been opened and
// Next goes on with it.
bool LuaHeap::Enter(lua_State *aState)
{
    const int kind = lua_type(aState, -1);
    if (kind == LUA_TUSERDATA) return EnterUserdata(aState);
    const int64_t size = kind == LUA_TTABLE ? TABLE : kind == LUA_TFUNCTION ? FUNCTION : ROUTINE;
    // Begin comes last because it enters the thing into the walk; what the earlier tests refuse
    // must leave no trace there.
    if (!IsThing(kind) || (kind == LUA_TFUNCTION && IsBare(aState)) || !mWalk.Begin(*this, KeyAt(aState, -1), size))
    {
        lua_pop(aState, 1);
        return false;
    }
    // lua_rawseti takes the copy, while the original stays in place for the loop over its
    // contents.
    lua_pushvalue(aState, -1);
    mThings.Numbers.push_back(mWalk.Number());
    lua_rawseti(aState, THINGS, lua_Integer(mThings.Numbers.size()));

    Open open{aState, kind};
    if (!lua_checkstack(aState, LUA_MINSTACK)) // a long chain: it goes on in another stack
    {
        // From "thing" the stack becomes "thread, record, thing", and the upper two move over. The
        // new stack thus has the record at THINGS and the thing at place 2, while the thread stays
        // behind on the old one.
        open.State = lua_newthread(aState);
        open.HasOwnStack = true;
        lua_insert(aState, -2);
        lua_pushvalue(aState, THINGS);
        lua_insert(aState, -2);
        lua_xmove(aState, open.State, 2);
    }
    open.Place = lua_gettop(open.State);
    // Must come before the first key is pushed, since LookAtMeta cuts the stack back to the table.
    if (kind == LUA_TTABLE) LookAtMeta(open);
    else if (kind == LUA_TFUNCTION && mWithDetail) TellPlace(open.State);
    // nil asks lua_next for the first entry.
    if (kind == LUA_TTABLE) lua_pushnil(open.State);
    mOpen.push_back(open);
    return true;
}

bool LuaHeap::EnterUserdata(lua_State *aState)
{
    const bool isNew = mWalk.Pass(KeyAt(aState, -1));
    // The block counts once, however many places refer to it.
    if (isNew) mWalk.Add(USERDATA + int64_t(lua_rawlen(aState, -1)));
    const Box *box = Box::At(aState, -1);
    // Userdata that is no box is treated like a part: what its user values hold is followed.
    const Box::EHolds holds = box ? box->Holds : Box::EHolds::PART;
    if (holds == Box::EHolds::FIELD || holds == Box::EHolds::PART || holds == Box::EHolds::ITEM)
    {
        // What a known box leads to has been followed already. Enter removes the nil and gives
        // false.
        if (!isNew) lua_pushnil(aState);
        else if (lua_getiuservalue(aState, -1, PartBox::FUNCTIONS) == LUA_TNONE) // a box without callbacks
        {
            // lua_getiuservalue pushes nil even when it gives LUA_TNONE, so that must go before
            // the owner is fetched.
            lua_pop(aState, 1);
            lua_getiuservalue(aState, -1, PartBox::OWNER);
        }
        lua_remove(aState, -2);
        // The owner may be a box too, in which case this goes on from box to box until something
        // else turns up.
        return Enter(aState);
    }
    lua_pop(aState, 1); // the table that holds the value keeps it alive
    // Several boxes may hold the same object, so here, as for shared values, the host's side is
    // asked even if this box is known.
    if (holds == Box::EHolds::OBJECT) return mHost.ParseItem(box->Target.Get());
    if (holds == Box::EHolds::SHARED) return mHost.ParseItem(box->Share(), *box->Class);
    const void *value = box->Find();
    return isNew && value && mHost.ParseItem(*box->ValueType(), value);
}

/// Weak references don't count. And the class that an object is of is worth telling.
void LuaHeap::LookAtMeta(Open &aTable)
{
    lua_State *state = aTable.State;
    aTable.HasMeta = lua_getmetatable(state, aTable.Place);
    if (!aTable.HasMeta) return;
    // Raw access, as an ordinary one could call a script's __index in the middle of the walk.
    const auto field = [&](const char *aName)
    {
        lua_pushstring(state, aName);
        return lua_rawget(state, -2);
    };
    if (field("__mode") == LUA_TSTRING)
    {
        const std::string_view mode = lua_tostring(state, -1);
        aTable.HasWeakKeys = mode.find('k') != mode.npos;
        aTable.HasWeakValues = mode.find('v') != mode.npos;
    }
    lua_pop(state, 1);
    if (mWithDetail)
    {
        auto module = mModules.find(KeyAt(state, -1));
        // The metatable may be the class itself or only point to it by __index, so both are looked
        // up.
        if (module == mModules.end() && field("__index") == LUA_TTABLE) module = mModules.find(KeyAt(state, -1));
        if (module != mModules.end()) mWalk.Detail += module->second;
    }
    lua_settop(state, aTable.Place);
}

void LuaHeap::TellPlace(lua_State *aState)
{
    lua_Debug function;
    // With ">" lua_getinfo pops the function, so it gets a copy.
    lua_pushvalue(aState, -1);
    lua_getinfo(aState, ">S", &function);
    // Functions written in C have -1 here and no place to tell.
    if (function.linedefined < 0) return;
    HeapWalk::AppendName(mWalk.Detail, function.short_src);
    mWalk.Detail.append(":").append(std::to_string(function.linedefined));
}

void LuaHeap::AddText(lua_State *aState, int aIndex)
{
    // Equal texts often share one string in Lua, so each counts once, by its address.
    if (mWalk.Pass(KeyAt(aState, aIndex))) mWalk.Add(TypeData::Text(lua_rawlen(aState, aIndex)));
}

// Goes over the table up to three times, for values, functions and keys, and then to its
// metatable. Each call resumes after the key that the last one left on the stack.
bool LuaHeap::NextEntry(Open &aTable)
{
    lua_State *state = aTable.State;
    while (aTable.Stage < EStage::META)
    {
        while (lua_next(state, aTable.Place))
        {
            if (IsWanted(aTable))
            {
                if (aTable.Stage == EStage::KEYS)
                {
                    mWalk.Path += "[key]";
                    // The key takes the value's slot, where Enter uses it up; the original below
                    // stays for lua_next.
                    lua_copy(state, -2, -1);
                }
                else AppendKey(state, -2);
                if (Enter(state)) return true;
                mWalk.CutPath();
            }
            else lua_pop(state, 1);
        }
        if (aTable.Stage == EStage::VALUES)
        {
            // With 5 entries, 3 of them in sequence, this adds 3 * 16 + 2 * 32 = 112 bytes. Holes
            // can make the length exceed the count, hence the lower bound of 0.
            const auto items = int64_t(lua_rawlen(state, aTable.Place));
            mWalk.Add(items * ITEM + std::max<int64_t>(aTable.Count - items, 0) * ENTRY);
        }
        // A pass is left out if the first one found nothing for it.
        if (aTable.Stage == EStage::VALUES && aTable.HasFunctions) aTable.Stage = EStage::FUNCTIONS;
        else if (aTable.Stage != EStage::KEYS && aTable.HasKeys) aTable.Stage = EStage::KEYS;
        else aTable.Stage = EStage::META;
        // lua_next has popped the last key, so the next pass needs a new nil.
        if (aTable.Stage != EStage::META) lua_pushnil(state);
    }
    if (aTable.Stage == EStage::END || !aTable.HasMeta) return false;
    // Set before entering, so that the call after the metatable's end finds nothing left to do.
    aTable.Stage = EStage::END;
    lua_getmetatable(state, aTable.Place);
    if (mWalk.Knows(KeyAt(state, -1))) return false; // known: a class's metatable has too many tables for lines
    mWalk.Path += ".metatable";
    return Enter(state);
}

bool LuaHeap::IsWanted(Open &aTable)
{
    lua_State *state = aTable.State;
    const int key = lua_type(state, -2), value = lua_type(state, -1);
    if (aTable.Stage == EStage::FUNCTIONS) return value == LUA_TFUNCTION;
    if (aTable.Stage == EStage::KEYS) return IsThing(key);

    // Only the pass over the values gets here, so each entry and text is taken in once.
    ++aTable.Count;
    if (key == LUA_TSTRING) AddText(state, -2);
    else if (!aTable.HasWeakKeys && IsThing(key)) aTable.HasKeys = true;
    // Texts count in weak tables too, since Lua doesn't remove strings from those.
    if (value == LUA_TSTRING) AddText(state, -1);
    if (aTable.HasWeakValues || !IsThing(value)) return false;
    if (value == LUA_TFUNCTION) aTable.HasFunctions = true;
    return value != LUA_TFUNCTION;
}

bool LuaHeap::NextVariable(Open &aFunction)
{
    lua_State *state = aFunction.State;
    while (const char *name = lua_getupvalue(state, aFunction.Place, ++aFunction.Count))
    {
        // Each closure has its own pointer to the variable. On a 64-bit platform the first Lua
        // function with a shared variable adds 8 + 40 bytes and the next one only 8.
        mWalk.Add(sizeof(void *));
        const bool isNew =
            mWalk.Pass(reinterpret_cast<uint64_t>(lua_upvalueid(state, aFunction.Place, aFunction.Count)));
        if (isNew) mWalk.Add(VARIABLE); // functions may share a variable
        if (isNew && lua_type(state, -1) == LUA_TSTRING) AddText(state, -1);
        if (isNew && IsThing(lua_type(state, -1)))
        {
            if (*name) mWalk.Path.append(".").append(name);
            else mWalk.Path.append("[").append(std::to_string(aFunction.Count)).append("]"); // the host's have none
            if (Enter(state)) return true;
            mWalk.CutPath();
        }
        else lua_pop(state, 1);
    }
    return false;
}

bool LuaHeap::NextLocal(Open &aRoutine)
{
    lua_State *state = aRoutine.State, *routine = lua_tothread(state, aRoutine.Place);
    lua_Debug call;
    const bool hasBegun = lua_getstack(routine, 0, &call);
    // Only a suspended coroutine, or one without any call on its stack, can be read. Reading needs
    // one free slot there.
    if (!lua_checkstack(routine, 1) || (hasBegun && lua_status(routine) != LUA_YIELD)) return false; // it runs
    for (;;)
    {
        // The function of each call, then its variables. One that has not begun has its function alone.
        const int number = aRoutine.Count++;
        const char *name = "function";
        if (!hasBegun)
        {
            // Before the start, the function and its arguments lie on the coroutine's stack, from
            // slot 1 on.
            if (number >= lua_gettop(routine)) return false;
            lua_pushvalue(routine, number + 1);
        }
        else if (!lua_getstack(routine, aRoutine.Level, &call)) return false;
        else if (number == 0) lua_getinfo(routine, "f", &call);
        else name = lua_getlocal(routine, &call, number);
        // This call has no more variables, and nothing was pushed. Its caller is next, again from
        // number 0, the function itself.
        if (!name)
        {
            aRoutine.Count = 0;
            ++aRoutine.Level;
            continue;
        }
        // The value moves to the walk's stack, which leaves the coroutine's as it was.
        lua_xmove(routine, state, 1);
        if (lua_type(state, -1) == LUA_TSTRING) AddText(state, -1);
        mWalk.Path.append(".").append(name);
        if (Enter(state)) return true;
        mWalk.CutPath();
    }
}

void LuaHeap::AppendKey(lua_State *aState, int aIndex)
{
    std::string &path = mWalk.Path;
    // The type is asked first because lua_tolstring would change a number key in place and break
    // the lua_next that is under way.
    if (lua_type(aState, aIndex) == LUA_TSTRING)
    {
        size_t length = 0;
        const char *text = lua_tolstring(aState, aIndex, &length);
        return HeapWalk::AppendName(path += '.', {text, length});
    }
    path += '[';
    // The integer 3 gives "[3]", and true gives "[boolean]".
    if (lua_isinteger(aState, aIndex)) HeapWalk::AppendNumber(path, lua_tointeger(aState, aIndex));
    else if (lua_type(aState, aIndex) == LUA_TNUMBER) path += Value(lua_tonumber(aState, aIndex)).ToText();
    else path += luaL_typename(aState, aIndex);
    path += ']';
}
}
