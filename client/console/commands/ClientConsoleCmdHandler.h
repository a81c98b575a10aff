#pragma once

#include <string>

namespace Quillmark::RuntimeConsoleLite
{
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
