/*
 * Registers an opener for each entry of one table of native Lua modules, then calls the native
 * library's own setup. An entry point that is missing is noticed only when it is called, so
 * registering works without the library.
 */
#include "client/lua/NativeModules.h"

#include "client/core/Log.h"
#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"
#include "native/Native.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Quillmark::Framework::LuaIntegration
{
namespace
{
using Opener = Engine::Entry<int(lua_State *)>;

struct Module
{
    std::string_view Name;
    Opener Open;
};

// The name is what scripts ask for, and the symbol may differ from it: "SQLite" is opened by
// `luaopen_SQLite3`.
const Module MODULES[] = {
    {"SQLite", {"native", "luaopen_SQLite3"}},  {"PathFinder", {"native", "luaopen_pathfinder"}},
    {"pb", {"native", "luaopen_pb"}},           {"misc", {"native", "luaopen_misc"}},
    {"RNG", {"native", "luaopen_rng"}},         {"KuhnMunkres", {"native", "luaopen_kuhnmunkres"}},
    {"RVO", {"native", "luaopen_rvo"}},         {"trie_filter", {"native", "luaopen_trie_filter"}},
    {"luaprof", {"native", "luaopen_luaprof"}},
};

// Lua takes plain function pointers, which can't capture an index, so the index is a template
// argument: `Open<0>` opens SQLite, `Open<1>` PathFinder.
template <size_t I>
int Open(lua_State *aState)
{
    try
    {
        return MODULES[I].Open(aState);
    }
    catch (const MissingEntry &error)
    {
        Log::Fatal("the Lua module " + std::string(MODULES[I].Name) + " can't be opened: " + error.what());
        // Tells Lua that no results were pushed.
        return 0;
    }
}

template <size_t... I>
void Add(LuaEnvironment &aEnvironment, std::index_sequence<I...>)
{
    (aEnvironment.AddModule(std::string(MODULES[I].Name), &Open<I>), ...);
}
}

bool HasNativeModule(std::string_view aName)
{
    return std::ranges::find(MODULES, aName, &Module::Name) != std::end(MODULES);
}

void AddNativeModules(LuaEnvironment &aEnvironment)
{
    Add(aEnvironment, std::make_index_sequence<std::size(MODULES)>());
    try
    {
        Engine::Entry<decltype(initLuaBridge)>{"native", "initLuaBridge"}();
    }
    catch (const MissingEntry &error)
    {
        Log::Fatal("the native library can't be used: " + std::string(error.what()));
    }
}
}
