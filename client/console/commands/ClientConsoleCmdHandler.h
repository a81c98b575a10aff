#pragma once

#include <string>
#include <vector>

namespace Quillmark::RuntimeConsoleLite
{
/// What the console offers behind the command "bcr".
struct ToggleAutocomplete
{
    static constexpr const char *PARAM_ON = "on", *PARAM_OFF = "off", *PARAM_LEFT = "left", *PARAM_RIGHT = "right";

    static std::vector<std::string> ParamsAutocomplete() { return {PARAM_ON, PARAM_OFF, PARAM_LEFT, PARAM_RIGHT}; }
};

/// The same for "bs": how battles end that aren't fought.
struct ToggleIgnoreBattle
{
    static constexpr const char *Defeat = "0", *OneStar = "1", *TwoStar = "2", *ThreeStar = "3", *StartUpBattle = "4";

    static std::vector<std::string> ParamsAutocomplete()
    {
        return {Defeat, OneStar, TwoStar, ThreeStar, StartUpBattle};
    }
};

/// Commands that need nothing but the client. What isn't among their choices changes nothing.
class ClientConsoleCmdHandler
{
public:
    /// Adds them all to the console.
    static void Register();

    /// "bcr": whether players can move the camera of a battle, by a preference that scripts read.
    static void BattleCameraRuntimeSet(const std::string &aParam);
    /// "bs": how battles end that aren't fought, by a preference that scripts read.
    static void IgnoreBattle(const std::string &aParam);
    /// "samplepage": calls the scripts' `TestRoot.OpenSamplePage`, if there is one.
    static void ShowSamplePage();
    /// "encrypt": shows how a text is enciphered, and once more, in hexadecimal digits.
    static void TestEnprypt();
};
}
