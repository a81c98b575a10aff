#include "client/ui/input/FloatingJoystick.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<FloatingJoystick, Joystick>("FloatingJoystick")
        .Members<&FloatingJoystick::startPos, &FloatingJoystick::startAlpha, &FloatingJoystick::isPress>();

void FloatingJoystick::OnCreate()
{
    Joystick::OnCreate();
    FloatingJoystick::OnStart(); // a thumb may be here before the first frame
}

void FloatingJoystick::OnStart()
{
    if (isPress || !Background) return;
    SetVisible(true);
    startPos = Background->AnchoredPosition();
}

void FloatingJoystick::OnHeld(const PointerEvent &aEvent)
{
    MoveTo(aEvent);
    SetAlpha(1);
    SetVisible(true);
    isPress = true;
}

void FloatingJoystick::OnLetGo()
{
    SetVisible(true);
    if (Background) Background->SetAnchoredPosition(startPos);
    isPress = false;
    SetAlpha(startAlpha);
}
