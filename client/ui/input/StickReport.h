#pragma once

#include "engine/core/Value.h"
#include "engine/gestures/Joystick.h"

namespace Quillmark::UI
{
/// Tells the game where a stick points, by its `TGame:joyStickFace(x, y)`: a direction of length 1, or nothing while
/// nobody pushes it. Keys and pads count before the stick, but only while that is held.
class StickReport
{
public:
    void Tell(const Engine::Joystick &aStick, bool aIsHeld);

private:
    Engine::Delegate<void(Engine::Value aX, Engine::Value aY)> mFace; // a function of the game that runs now
};
}
