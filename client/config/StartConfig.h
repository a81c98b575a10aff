#pragma once

#include "client/core/Log.h"

#include <string>
#include <vector>

namespace Quillmark::Framework::Config
{
/// What the app is started with.
struct StartConfig
{
    Log::LogLevel LogLevel = Log::LogLevel::Debug;
    bool EnableConsole = false;

    /// The sources that the Lua host runs first.
    static std::vector<std::string> LuaRequired();
    /// The application module, and the one of the scene simulator.
    static constexpr const char *LuaAppFile = "Game/LuaApp.lua";
    static constexpr const char *LuaAppSceneFile = "Game/LuaAppPure.lua";
};
}
