#pragma once

#include "engine/core/Maths.h"
#include "engine/core/Value.h"

#include <string>
#include <vector>

namespace Quillmark::Lua
{
/// The functions of the scripts' global table `HostcodeToLuaFunction`, as the host calls them. Where a script defines
/// none, nothing happens; where it fails, the call throws `Engine::LuaError`.
class HostcodeToLuaFunc
{
public:
    /// The text of that id with the arguments filled in. False if there is none; the text then says why.
    static bool FormatText(const std::string &aId, const std::vector<std::string> &aArgs, std::string &aText);
    /// The colour of that id, white if it can't be asked for. The message is empty unless something is wrong.
    static Engine::Color GetColor(int32_t aId, std::string &aMsg);

    using Void_Int = Engine::Delegate<void(int32_t aButton)>;
    static void ShowPopup(const std::string &aContent, int32_t aType, const Void_Int &aAction,
                          const std::vector<std::string> &aButtons, int32_t aLayer,
                          const std::vector<Engine::Value> &aArgs);
    static void OpenPlotPage(int32_t aId);
    static void ExportJson(const std::string &aContent);
    /// Whether the game has that movie. False where no script says so.
    static bool ExistCgRecourcesByPath(const std::string &aPath);
};
}
