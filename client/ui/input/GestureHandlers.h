#pragma once

#include "engine/gestures/Gesture.h"

/// Turns the states of one kind of gesture into events of the `InputInterface`.
class GestureHandler
{
public:
    virtual void OnGetstrueChange(const Engine::Gesture &aGesture) = 0;

protected:
    ~GestureHandler() = default;
};

/// A tap that ends well, with no second finger on the way, is a click.
class OnClickHandler final : public GestureHandler
{
public:
    void OnGetstrueChange(const Engine::Gesture &aGesture) override;

private:
    bool clickDownOn3D = false; // a tap has begun, and nothing has disturbed it yet
};

/// Drags of one finger and of two; they go on only for who has seen them begin.
class DragHandler final : public GestureHandler
{
public:
    void OnGetstrueChange(const Engine::Gesture &aGesture) override;

private:
    bool dragStartOn3D = false;
};

class FreeDragHandler final : public GestureHandler
{
public:
    void OnGetstrueChange(const Engine::Gesture &aGesture) override;
};

class OnFreeClickHandler final : public GestureHandler
{
public:
    void OnGetstrueChange(const Engine::Gesture &aGesture) override;
};

class PinchHandler final : public GestureHandler
{
public:
    void OnGetstrueChange(const Engine::Gesture &aGesture) override;
};
