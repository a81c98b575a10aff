#include "client/ui/input/CorvaneJoyStick.h"

#include "engine/core/Describe.h"

using Engine::Describe;

static const auto floating = Describe<CorvaneJoyStick, FloatingJoystick>("CorvaneJoyStick");
static const auto dynamic = Describe<CorvaneJoyStick2, DynamicJoystick>("CorvaneJoyStick2");
