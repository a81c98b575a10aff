#pragma once

#include "engine/gestures/Joystick.h"

/// A stick whose background comes under the thumb, and goes back to its place when that lets go.
class FloatingJoystick : public Engine::Joystick
{
public:
    /// That place, from its anchors.
    Engine::Vector2 startPos{};
    /// Of the background once it has been let go.
    float startAlpha = 0.5f;
    bool isPress = false;

    void OnCreate() override;
    void OnStart() override;

protected:
    void OnHeld(const Engine::PointerEvent &aEvent) override;
    void OnLetGo() override;
};
