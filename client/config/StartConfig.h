#pragma once

#include "client/core/Log.h"

#include <string>
#include <vector>

namespace Quillmark::Framework::Config
{
/// What the app is started with.
struct StartConfig
{
    static constexpr const char *KEY_TARGET_FRAMERATE = "TargetFramerate", *KEY_ENABLE_CONSOLE = "EnableConsole",
                                *KEY_LOG_LEVEL = "LogLevel";

    int32_t TargetFramerate = 0;
    bool EnableConsole = false;
    Log::LogLevel LogLevel = Log::LogLevel::Debug;

    /// Sets the log level by its name; any other text changes nothing. "None" also silences the engine's console, and
    /// closes the debug console.
    void InitLogLevel(const std::string &aLogLevelStr);

    /// The sources that the Lua host runs first.
    static std::vector<std::string> LuaRequired() { return {"Init.lua"}; }
    /// The application module, and the one of the scene simulator.
    static constexpr const char *LuaAppFile = "Game/LuaApp.lua";
    static constexpr const char *LuaAppSceneFile = "Game/LuaAppPure.lua";
};
}
