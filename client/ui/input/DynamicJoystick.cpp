#include "client/ui/input/DynamicJoystick.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<DynamicJoystick, Joystick>("DynamicJoystick")
        .Members<&DynamicJoystick::moveThreshold, &DynamicJoystick::startAlpha, &DynamicJoystick::isPress>()
        .Derived<&DynamicJoystick::MoveThreshold, &DynamicJoystick::SetMoveThreshold>();

void DynamicJoystick::OnStart()
{
    SetMoveThreshold(moveThreshold);
    if (!isPress) SetVisible(false);
}

void DynamicJoystick::OnHeld(const PointerEvent &aEvent)
{
    MoveTo(aEvent);
    SetVisible(true);
    isPress = true;
}

void DynamicJoystick::OnPushed(float aLength, const Vector2 &aDirection, const Vector2 &aRadius)
{
    if (aLength > moveThreshold)
        Background->SetAnchoredPosition(Background->AnchoredPosition() +
                                        aDirection * (aLength - moveThreshold) * aRadius);
    Joystick::OnPushed(aLength, aDirection, aRadius);
}

void DynamicJoystick::OnLetGo()
{
    SetVisible(false);
    isPress = false;
    SetAlpha(startAlpha);
}
