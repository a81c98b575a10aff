/*
 * Turns clicks of the main button and submits into presses, and raises a button's event for those
 * that come while it can be pressed.
 */
#include "engine/ui/Button.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto button = Describe<Button, Selectable>("Engine.Button").Members<&Button::OnClick>();

void Pressable::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) Press();
}

void Pressable::Submit(bool aAtOnce)
{
    Press();
    // Asked anew, as the press itself may have switched this off.
    if (CanPress()) Start(ShowPress(aAtOnce));
}

Routine Pressable::ShowPress(bool aAtOnce)
{
    Show(EState::PRESSED, aAtOnce);
    co_await RealSeconds(Tints.FadeTime);
    ShowState();
}

void Button::Press()
{
    if (CanPress()) OnClick.Raise();
}
}
