#include "client/ui/input/CorvaneJoyStick.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<CorvaneJoyStick, FloatingJoystick>("CorvaneJoyStick");

void CorvaneJoyStick::OnStart()
{
    FloatingJoystick::OnStart();
    startAlpha = 0.8f;
}

void CorvaneJoyStick::OnLetGo()
{
    FloatingJoystick::OnLetGo();
    mReport.Tell(*this, isPress); // no further step may come: its page is hidden
}
