#pragma once

#include <cstdint>

struct lua_State;

/// The C entries of the native support library, which the client looks up by name. None of them throws, but for the
/// openers of Lua modules: those may raise Lua errors.
#define NATIVE_ENTRY extern "C" __attribute__((visibility("default")))

/// Takes the library's own lines, from any of its threads, of the given level and above: 1 information, 2 warnings,
/// 3 errors. The text lives for the length of the call.
using NativeLogCallback = void (*)(int32_t aLevel, const char *aText);
NATIVE_ENTRY void InitCLog(NativeLogCallback aCallback, int32_t aLevel);

/// To be called when a Lua environment begins, before its modules are opened.
NATIVE_ENTRY void initLuaBridge();

/// Each pushes its module's table and gives the number of values pushed.
NATIVE_ENTRY int luaopen_SQLite3(lua_State *aState);
NATIVE_ENTRY int luaopen_pathfinder(lua_State *aState);
NATIVE_ENTRY int luaopen_misc(lua_State *aState);
NATIVE_ENTRY int luaopen_rng(lua_State *aState);
NATIVE_ENTRY int luaopen_kuhnmunkres(lua_State *aState);
NATIVE_ENTRY int luaopen_rvo(lua_State *aState);
NATIVE_ENTRY int luaopen_trie_filter(lua_State *aState);
NATIVE_ENTRY int luaopen_luaprof(lua_State *aState);
