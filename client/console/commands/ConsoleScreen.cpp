/*
 * Switches the console on and off, and fits it to the screen on opening and in each update, since
 * keyboard and screen size can change meanwhile. Fit works in pixels divided by the canvas factor.
 */
#include "client/console/commands/ConsoleScreen.h"

#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/ui/CanvasScaler.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<ConsoleScreen, Component>("Quillmark.RuntimeConsoleLite.ConsoleScreen")
                                    .Members<&ConsoleScreen::Room, &ConsoleScreen::Top, &ConsoleScreen::Log,
                                             &ConsoleScreen::Line, &ConsoleScreen::Open, &ConsoleScreen::Close>();

void ConsoleScreen::Open()
{
    Owner().SetActive(true);
    Fit();
    if (!Input::KeyboardHeight()) Line->Field->Activate(); // a phone's keyboard would cover half of the log
}

void ConsoleScreen::Close() { Owner().SetActive(false); }

void ConsoleScreen::OnUpdate()
{
    // Escape first closes a line that is open as a whole; only the next one closes the console.
    if (Input::WentKeyDown(EKey::ESCAPE) && !Log->Return()) return Close();
    Fit();
}

void ConsoleScreen::Fit() const
{
    constexpr float SHORT_SIDE = 720; // in units
    const Vector2 size = Screen::Size();
    // On 1080 by 2400 pixels this is 1.5, so a keyboard 300 pixels high takes 200 units.
    const float scale = std::min(size.x, size.y) / SHORT_SIDE;
    Ref(Owner().Get<CanvasScaler>())->Factor = scale;
    using Platform = SDK::QuillMarkSDKManager;
    const float below = std::max(Input::KeyboardHeight().value_or(0), float(Platform::BottomDangerHeight()));
    RectTransform &room = Room->MakeRect();
    room.SetOffsetMin(Vector2(Platform::LeftDangerWidth(), below) / scale);
    room.SetOffsetMax(Vector2(-Platform::RightDangerWidth(), -Platform::TopDangerHeight()) / scale);
    // Below 504 units of height the top goes, and the list gets its room.
    const bool hasTop = room.Size().y > SHORT_SIDE * 0.7f;
    Top->SetActive(hasTop);
    Log->List->Rect().SetOffsetMax({0, hasTop ? -Top->MakeRect().Size().y : 0});
}
}
