#pragma once

#include <string>

namespace Engine
{
class Button;
}

namespace Quillmark::Framework
{
/// What the debug panel's buttons do that the client brings along.
class Shortcuts
{
public:
    /// Adds the shortcuts that every game has. Does nothing without a panel, or when they are there already.
    static void AddCommonShortcuts();

    // Each is ready for `UtilsConsole::AddShortcut`.

    /// Logs what each function of the scripts took in the next frame, or in as many as the text says. Then the game
    /// stands still, as it was in the last of them.
    static void LuaProfilerFrame(const std::string &aParams, Engine::Button *aButton);
    static void ResumeExecution(const std::string &aParams, Engine::Button *aButton);
    /// By name or number, from 0 for `Debug` on. The button tells the new one.
    static void ChangeLogLevel(const std::string &aParams, Engine::Button *aButton);
    /// Such as "1280x720". Throws if it is no such thing.
    static void SetResolution(const std::string &aParams, Engine::Button *aButton);
    /// Leaves the current one.
    static void ShortcutLoadScene(const std::string &aParams, Engine::Button *aButton);

    static void ReportAssetUsage();
};
}
