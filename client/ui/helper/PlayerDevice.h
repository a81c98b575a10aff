#pragma once

#include <cstdint>
#include <string>

namespace Quillmark::UI
{
/// The device that the player holds: its keyboard, clock and clipboard.
class PlayerDevice
{
public:
    /// How high a phone's keyboard is, in units of the root of all screens; 0 while it isn't there.
    static float GetKeyboardHeight();
    /// In pixels.
    static float AndroidGetKeyboardHeight();
    static float IOSGetKeyboardHeight();

    /// Since 1970.
    static int64_t GetNowMillisecond();
    /// Puts the text on the clipboard.
    static void Copy(const std::string &aText);
};
}
