/*
 * Passes on the engine's keyboard and clipboard and the system's clock; only GetKeyboardHeight
 * computes more, turning pixels into units of the root canvas.
 */
#include "client/ui/helper/PlayerDevice.h"

#include "client/ui/pages/UIProxy.h"
#include "engine/core/Console.h"
#include "engine/render/Screen.h"

#include <chrono>
#include <cmath>

using namespace Engine;

namespace Quillmark::UI
{
float PlayerDevice::GetKeyboardHeight()
{
    const UIProxy *root = UIProxy::Instance();
    RectTransform *canvas = root && root->canvasScaler ? root->canvasScaler->Transform().AsRect() : nullptr;
    const float pixels = AndroidGetKeyboardHeight(), screen = canvas ? canvas->SizeDelta().y : 0;
    // With a canvas 1200 high on a screen of 2400 pixels, a keyboard of 600 pixels gives 300. The
    // max prevents a division by 0, and without a root the result is 0.
    const float height = pixels > 0 ? pixels * screen / float(std::max(Screen::Height(), 1)) : 0;
    const auto text = [](float aNumber) { return Value(aNumber).ToText(); };
    Console::Error("sizeY = " + text(screen) + "， keyboardHeight =  " + text(pixels) +
                   "，  keyboardHeightUi = " + text(height) + " }");
    return height;
}

float PlayerDevice::AndroidGetKeyboardHeight() { return Input::KeyboardHeight().value_or(0); }

float PlayerDevice::IOSGetKeyboardHeight() { return std::trunc(AndroidGetKeyboardHeight()); }

int64_t PlayerDevice::GetNowMillisecond()
{
    using namespace std::chrono;
    // This clock follows the device's setting and can jump, so differences needn't be true
    // durations.
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void PlayerDevice::Copy(const std::string &aText) { Input::SetClipboard(aText); }
}
