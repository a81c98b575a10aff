#include "client/ui/input/CorvaneJoyStick2.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<CorvaneJoyStick2, DynamicJoystick>("CorvaneJoyStick2");

void CorvaneJoyStick2::OnStart()
{
    DynamicJoystick::OnStart();
    startAlpha = 0.8f;
}

void CorvaneJoyStick2::OnLetGo()
{
    DynamicJoystick::OnLetGo();
    mReport.Tell(*this, isPress); // no further step may come: its page is hidden
}
