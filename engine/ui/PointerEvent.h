#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
/// What a pointer does, and what it meets. Places are pixels of the screen.
struct PointerEvent
{
    /// From 0 a finger, -1 the mouse with its left button, -2 and -3 with the others.
    int32_t Pointer = -1;
    Vector2 Position{};
    /// Since the last event.
    Vector2 Delta{};
    Vector2 PressPosition{};
    /// Turns of the wheel.
    Vector2 Scroll{};

    /// What it is over now, what heard that it was pressed there, and what it drags.
    Ref<SceneObject> Hit, Pressed, Dragged;
    /// What is to be clicked if the pointer is still over it when it is released. None: there will be no click.
    Ref<SceneObject> Clicked;
    /// That what it is over is drawn with, or what it presses or drags, wherever it has gone with that; none where that
    /// lies over the screen.
    Ref<Engine::Camera> Camera;
    bool IsDragging = false;
    /// Dragging begins only after some pixels.
    bool UsesThreshold = true;

    /// Left button or finger.
    bool IsMain() const { return Pointer >= -1; }
};

// What components can hear of pointers and of the selection. An event goes to the nearest object, from the one that is
// hit upwards, that has a component for it, and there to all such components.

class IPointerDown
{
public:
    virtual ~IPointerDown() = default;
    virtual void OnPointerDown(PointerEvent &aEvent) = 0;
};

class IPointerUp
{
public:
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(PointerEvent &aEvent) = 0;
};

/// Pressed and released over the same object; comes after its release.
class IPointerClick
{
public:
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(PointerEvent &aEvent) = 0;
};

/// Told to all objects above too: whoever enters a button's label has entered the button.
class IPointerEnter
{
public:
    virtual ~IPointerEnter() = default;
    virtual void OnPointerEnter(PointerEvent &aEvent) = 0;
};

class IPointerExit
{
public:
    virtual ~IPointerExit() = default;
    virtual void OnPointerExit(PointerEvent &aEvent) = 0;
};

/// Pressed where a drag may follow.
class IPotentialDrag
{
public:
    virtual ~IPotentialDrag() = default;
    virtual void OnPotentialDrag(PointerEvent &aEvent) = 0;
};

class IBeginDrag
{
public:
    virtual ~IBeginDrag() = default;
    virtual void OnBeginDrag(PointerEvent &aEvent) = 0;
};

/// Without it, there is no dragging.
class IDrag
{
public:
    virtual ~IDrag() = default;
    virtual void OnDrag(PointerEvent &aEvent) = 0;
};

class IEndDrag
{
public:
    virtual ~IEndDrag() = default;
    virtual void OnEndDrag(PointerEvent &aEvent) = 0;
};

/// Something else was dragged here.
class IDrop
{
public:
    virtual ~IDrop() = default;
    virtual void OnDrop(PointerEvent &aEvent) = 0;
};

class IScroll
{
public:
    virtual ~IScroll() = default;
    virtual void OnScroll(PointerEvent &aEvent) = 0;
};

class ISelect
{
public:
    virtual ~ISelect() = default;
    virtual void OnSelect() = 0;
};

class IDeselect
{
public:
    virtual ~IDeselect() = default;
    virtual void OnDeselect() = 0;
};

/// In every frame, for the selected object.
class IUpdateSelected
{
public:
    virtual ~IUpdateSelected() = default;
    virtual void OnUpdateSelected() = 0;
};

/// Enter was pressed on the selected object.
class ISubmit
{
public:
    virtual ~ISubmit() = default;
    virtual void OnSubmit() = 0;
};
}
