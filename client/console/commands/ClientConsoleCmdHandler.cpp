/*
 * Registers four debug commands and carries them out. Two of them check their parameter and store
 * it as a preference, one calls into the scripts, and one writes the results of the cipher to the
 * console. The functions share no state, and each can also be called directly.
 */
#include "client/console/commands/ClientConsoleCmdHandler.h"

#include "client/ciphers/EncryptHelper.h"
#include "client/console/commands/Commands.h"
#include "client/lua/Callbacks.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/coding/Hex.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Preferences.h"

#include <algorithm>

using namespace Engine;
using namespace Quillmark::Framework::LuaIntegration;

namespace Quillmark::RuntimeConsoleLite
{
using Handler = ClientConsoleCmdHandler;

static const auto description = Describe<Handler>("Quillmark.RuntimeConsoleLite.ClientConsoleCmdHandler")
                                    .Constructor<>()
                                    .Members<&Handler::Register, &Handler::BattleCameraRuntimeSet,
                                             &Handler::IgnoreBattle, &Handler::ShowSamplePage, &Handler::TestEnprypt>();
static const auto toggle = Describe<ToggleAutocomplete>("Quillmark.RuntimeConsoleLite.ToggleAutocomplete")
                               .Members<&ToggleAutocomplete::ParamsAutocomplete>();
static const auto battle = Describe<ToggleIgnoreBattle>("Quillmark.RuntimeConsoleLite.ToggleIgnoreBattle")
                               .Members<&ToggleIgnoreBattle::ParamsAutocomplete>();

void Handler::Register()
{
    Commands::Register("bcr", &BattleCameraRuntimeSet, ToggleAutocomplete::ParamsAutocomplete());
    Commands::Register("bs", &IgnoreBattle, ToggleIgnoreBattle::ParamsAutocomplete());
    // The command passes a parameter that the function doesn't take, so a lambda drops it. The
    // empty list means that no choices are offered.
    Commands::Register("samplepage", [](const std::string &) { ShowSamplePage(); }, {});
    Commands::Register("encrypt", [](const std::string &) { TestEnprypt(); }, {});
}

void Handler::BattleCameraRuntimeSet(const std::string &aParam)
{
    const bool isOn = aParam == ToggleAutocomplete::PARAM_ON;
    // Any other text leaves the stored preference as it was.
    if (!isOn && aParam != ToggleAutocomplete::PARAM_OFF) return;
    // The bool is stored as 1 or 0.
    Preferences::SetInt("BATTLE_CAMERA_RUNTIME_SET", isOn);
    Console::Info(isOn ? "开启战斗中动态调整Camera模式" : "关闭战斗中动态调整Camera模式");
}

void Handler::IgnoreBattle(const std::string &aParam)
{
    Console::Info("param is " + aParam);
    const std::vector<std::string> choices = ToggleIgnoreBattle::ParamsAutocomplete();
    // The check comes before the conversion, so that "3" is stored as 3, while "abc" or "5" never
    // gets as far as ToInt32.
    if (std::ranges::find(choices, aParam) != choices.end())
        Preferences::SetInt("IgnoreBattleResult", Value(aParam).ToInt32());
}

void Handler::ShowSamplePage() { LuaGlobalState::Globals().Get<ActionVoid>("TestRoot.OpenSamplePage")(); }

void Handler::TestEnprypt()
{
    // The order matters, as the second pass enciphers the result of the first.
    const std::string text = "12345加密测试文字7890", once = EncryptHelper::EncodeStr(text),
                      twice = EncryptHelper::EncodeStr(once);
    // The results are written as hexadecimal digits because enciphered bytes need not be printable
    // text.
    Console::Error("[" + text + "]  -> [" + ToHex(once) + "]  -> [" + ToHex(twice) + "]");
}
}
