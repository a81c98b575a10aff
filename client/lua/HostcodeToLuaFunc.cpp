/*
 * Calls the scripts' functions by name. Each call looks its function up afresh through Function,
 * so one that a script has replaced is used from the next call on, and no delegate is kept here
 * beyond its call. Where a function has several results, they come as one table, read by position
 * from 1.
 */
#include "client/lua/HostcodeToLuaFunc.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/core/Console.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Lua
{
namespace
{
constexpr const char *FAILED = "the host's call into Lua failed";

template <class F>
Delegate<F> Function(const std::string &aName)
{
    return LuaGlobalState::Globals().Get<Delegate<F>>("HostcodeToLuaFunction." + aName);
}
}

bool HostcodeToLuaFunc::FormatText(const std::string &aId, const std::vector<std::string> &aArgs, std::string &aText)
{
    if (!LuaGlobalState::Instance().LuaEnv())
    {
        aText = "luatable获取异常";
        Console::Error(aText + aId);
        return false;
    }
    const auto format = Function<LuaTable(const std::string &, const std::vector<std::string> &)>("UI_FormatText");
    // Set before the call, so that it stands both where there is no function and where the call
    // throws.
    aText = FAILED;
    if (!format) return false;
    const LuaTable result = format(aId, aArgs);
    // The text is taken whatever the first result says, since on failure it holds the reason.
    aText = result.Get<std::string>(2);
    return result.Get<bool>(1);
}

Color HostcodeToLuaFunc::GetColor(int32_t aId, std::string &aMsg)
{
    const auto get = Function<LuaTable(int32_t)>("UI_GetColor");
    aMsg = get ? "" : FAILED;
    if (!get) return {1, 1, 1, 1};
    const LuaTable result = get(aId);
    // The fifth result tells whether the id exists. The four channels are returned even if it
    // doesn't, so only the message shows the difference.
    if (!result.Get<bool>(5)) aMsg = std::to_string(aId) + "配置不存在";
    return {result.Get<float>(1), result.Get<float>(2), result.Get<float>(3), result.Get<float>(4)};
}

void HostcodeToLuaFunc::ShowPopup(const std::string &aContent, int32_t aType, const Void_Int &aAction,
                                  const std::vector<std::string> &aButtons, int32_t aLayer,
                                  const std::vector<Value> &aArgs)
{
    Function<void(const std::string &, int32_t, const Void_Int &, const std::vector<std::string> &, int32_t,
                  const std::vector<Value> &)>("UI_ShowPopup")(aContent, aType, aAction, aButtons, aLayer, aArgs);
}

void HostcodeToLuaFunc::OpenPlotPage(int32_t aId)
{
    // The script gets the id twice, by itself and as a list of one: 12 and {12}.
    Function<void(int32_t, const std::vector<int32_t> &)>("OpenPlotPage")(aId, {aId});
}

void HostcodeToLuaFunc::ExportJson(const std::string &aContent)
{
    Function<void(const std::string &)>("ExportJson")(aContent);
}

bool HostcodeToLuaFunc::ExistCgRecourcesByPath(const std::string &aPath)
{
    return Function<LuaTable(const std::string &)>("ExistCgRecourcesByPath")(aPath).Get<bool>(1);
}
}
