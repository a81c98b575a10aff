/*
 * Builds a Lua state on an allocator of its own and runs scripts in it. The constructor makes the
 * link, then opens the libraries and puts its own `print`, `require` and module searcher in place
 * inside `Protect`, so a Lua error arrives as `LuaError`. `Run` compiles a source, calls it and
 * reads the results off the stack. The destructor cuts the link before it closes the state, so
 * references that die meanwhile leave it alone.
 */
#include "engine/lua/LuaEnvironment.h"

#include "engine/core/AsText.h"
#include "engine/core/ByteOrderMark.h"
#include "engine/core/Console.h"
#include "engine/lua/Box.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"
#include "engine/lua/LuaTrace.h"

namespace Engine
{
namespace
{
int Print(lua_State *aState)
{
    std::string line;
    for (int i = 1, count = lua_gettop(aState); i <= count; ++i)
    {
        size_t length = 0;
        const char *text = luaL_tolstring(aState, i, &length);
        if (i > 1) line += '\t';
        line.append(text, length);
        lua_pop(aState, 1);
    }
    Console::Print(line);
    return 0;
}

/// Lua's own `require`, which also tells where a module was found the first time. That would be one argument too many
/// in `table.insert(modules, require("Game.Bag"))`.
int Require(lua_State *aState)
{
    // Lua's own `require` is kept as the upvalue and goes below the arguments. Asking for one
    // result cuts off the second, the name that `Search` hands on.
    lua_pushvalue(aState, lua_upvalueindex(1));
    lua_insert(aState, 1);
    lua_call(aState, lua_gettop(aState) - 1, 1);
    return 1;
}

/// For the console's stack traces.
struct Trace
{
    lua_State *State;

    std::string operator()() const { return TraceOf(State); }
    bool operator==(const Trace &) const = default;
};
}

bool LoadSource(lua_State *aState, std::string_view aSource, const std::string &aName)
{
    const std::string_view source = WithoutByteOrderMark(aSource);
    // Mode "t" takes source text only: a precompiled chunk is refused, with a message on the stack
    // as for a syntax error.
    return luaL_loadbufferx(aState, source.data(), source.size(), aName.c_str(), "t") == LUA_OK;
}

LuaEnvironment::LuaEnvironment()
    : mMemory(std::make_unique<LuaMemory>()), mState(lua_newstate(&LuaMemory::Change, mMemory.get()))
{
    if (!mState) throw std::bad_alloc();
    // The first call stores the state it is given in the link, so it must come from the main
    // state, before a coroutine can ask.
    LuaLink::Of(mState);
    Protect(mState,
            [this]
            {
                luaL_openlibs(mState);
                OpenTraces(mState);
                lua_register(mState, "print", LuaEntry<Print>);
                lua_getglobal(mState, "require");
                lua_pushcclosure(mState, LuaEntry<Require>, 1);
                lua_setglobal(mState, "require");
                OpenClasses(mState);

                // Ours are asked right after the modules that are already there.
                lua_getglobal(mState, "table");
                lua_getfield(mState, -1, "insert");
                lua_getglobal(mState, "package");
                for (const char *places : {"path", "cpath"}) // a game's modules don't lie about on the machine
                {
                    lua_pushliteral(mState, "");
                    lua_setfield(mState, -2, places);
                }
                lua_getfield(mState, -1, "searchers");
                lua_remove(mState, -2);
                // Amounts to `table.insert(searchers, 2, Search)`: the preload searcher stays
                // first, so a module from `AddModule` wins over a loader's of the same name.
                lua_pushinteger(mState, 2);
                lua_pushlightuserdata(mState, this);
                lua_pushcclosure(mState, LuaEntry<Search>, 1);
                lua_call(mState, 3, 0);
            });
    Console::ScriptTrace += Trace{mState};
}

LuaEnvironment::~LuaEnvironment()
{
    Console::ScriptTrace -= Trace{mState};
    const std::shared_ptr<LuaLink> link = LuaLink::Of(mState);
    {
        // References may be dropped on other threads. Under the lock they find the state either
        // open, and queue their number, or gone.
        std::lock_guard lock(link->Mutex);
        link->State = nullptr; // from here on nothing reaches in, not even from what closing ends
    }
    lua_close(mState);
}

void LuaEnvironment::AddLoader(Loader aLoader) { mLoaders.push_back(std::move(aLoader)); }

void LuaEnvironment::AddModule(const std::string &aName, int (*aOpener)(lua_State *))
{
    const LuaStack stack(mState);
    luaL_getsubtable(mState, LUA_REGISTRYINDEX, LUA_PRELOAD_TABLE);
    lua_pushcfunction(mState, aOpener);
    lua_setfield(mState, -2, aName.c_str());
}

int LuaEnvironment::Search(lua_State *aState)
{
    const auto &environment = *static_cast<LuaEnvironment *>(lua_touserdata(aState, lua_upvalueindex(1)));
    for (const Loader &loader : environment.mLoaders)
    {
        // A fresh copy for each loader, as one that found nothing may have changed it.
        std::string name = luaL_checkstring(aState, 1);
        const std::optional<Bytes> source = loader(name);
        if (!source) continue;
        const std::string_view text = AsText(*source);
        // A module that is found but doesn't compile ends the search with an error; later loaders
        // aren't asked.
        if (!LoadSource(aState, text, "@" + name)) throw LuaError(lua_tostring(aState, -1));
        lua_pushlstring(aState, name.data(), name.size());
        return 2;
    }
    lua_pushfstring(aState, "no module '%s' in the game's scripts", lua_tostring(aState, 1));
    return 1;
}

std::vector<Value> LuaEnvironment::Run(std::string_view aSource, const std::string &aName)
{
    const LuaStack stack(mState);
    if (!LoadSource(mState, aSource, "@" + aName)) throw LuaError(lua_tostring(mState, -1));
    CallProtected(mState, 0, LUA_MULTRET);
    std::vector<Value> results;
    for (int i = stack.Top() + 1, top = lua_gettop(mState); i <= top; ++i) results.push_back(ReadValue(mState, i));
    return results;
}

bool LuaEnvironment::IsRunning() const
{
    lua_Debug innermost;
    // Level 0 exists only while some function is active. A running coroutine counts too, since the
    // call that resumed it is still active on the main state.
    return lua_getstack(mState, 0, &innermost);
}

LuaTable LuaEnvironment::Globals()
{
    lua_pushglobaltable(mState);
    return LuaTable(std::make_shared<const LuaReference>(mState));
}

LuaTable LuaEnvironment::NewTable(size_t aRoom)
{
    lua_createtable(mState, 0, int(aRoom));
    return LuaTable(std::make_shared<const LuaReference>(mState));
}

void LuaEnvironment::Tick() { LuaLink::Of(mState)->ReleaseDropped(); }

void LuaEnvironment::CollectGarbage()
{
    // Dropped references still sit in the registry and would keep their values alive through the
    // collection.
    Tick();
    lua_gc(mState, LUA_GCCOLLECT);
}

size_t LuaEnvironment::Memory() const
{
    // Lua gives whole kilobytes and the rest apart: 2 and 100 make 2148.
    return size_t(lua_gc(mState, LUA_GCCOUNT)) * 1024 + size_t(lua_gc(mState, LUA_GCCOUNTB));
}

size_t LuaEnvironment::HostObjects() const { return CountHeld(mState); }
}
