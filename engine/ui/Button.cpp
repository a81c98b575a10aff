#include "engine/ui/Button.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto button = Describe<Button, Selectable>("Engine.Button").Members<&Button::OnClick>();

void Button::Press()
{
    if (IsActive() && CanInteract()) OnClick.Raise();
}

void Button::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) Press();
}

void Button::OnSubmit() { Press(); }
}
