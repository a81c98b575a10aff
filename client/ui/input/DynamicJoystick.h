#pragma once

#include "engine/gestures/Joystick.h"

/// A stick that is seen only under the thumb, and follows one that pulls it further than it goes.
class DynamicJoystick : public Engine::Joystick
{
public:
    /// So many radii from the middle, the thumb begins to pull the background along.
    float moveThreshold = 1;
    float MoveThreshold() const { return moveThreshold; }
    void SetMoveThreshold(float aThreshold) { moveThreshold = std::abs(aThreshold); }
    /// Of the background from the first time on that it was let go.
    float startAlpha = 0.5f;
    bool isPress = false;

    void OnStart() override;

protected:
    void OnHeld(const Engine::PointerEvent &aEvent) override;
    void OnPushed(float aLength, const Engine::Vector2 &aDirection, const Engine::Vector2 &aRadius) override;
    void OnLetGo() override;
};
