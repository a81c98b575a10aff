/*
 * Lets Lua scripts start and stop the profiler found for their Lua state and fetch its report as
 * text; opening the library calls Profiler::Open before the table of functions is made.
 */
#include "native/Native.h"
#include "native/modules/LuaClass.h"
#include "native/modules/Profiler.h"

namespace Native
{
namespace
{
int Start(lua_State *aState)
{
    Profiler::Of(aState).Start(aState);
    return 0;
}

int Stop(lua_State *aState)
{
    Profiler::Of(aState).Stop(aState);
    return 0;
}

int Report(lua_State *aState) { return PushText(aState, Profiler::Of(aState).Report()); }
}
}

int luaopen_luaprof(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg functions[] = {
        {"start", LuaEntry<Start>}, {"stop", LuaEntry<Stop>}, {"report", LuaEntry<Report>}, {nullptr, nullptr}};
    Profiler::Open(aState);
    luaL_newlib(aState, functions);
    return 1;
}
