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
    /// The one that sees what it is over; while it presses or drags something, the one that saw that. None for what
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
    virtual void OnPointerDown(PointerEvent &aEvent) = 0;
    /// Otherwise it only hears that it was pressed, and the press is for whoever is above.
    virtual bool TakesPointer() const { return true; }

protected:
    ~IPointerDown() = default;
};

class IPointerUp
{
public:
    virtual void OnPointerUp(PointerEvent &aEvent) = 0;

protected:
    ~IPointerUp() = default;
};

/// Pressed and released over the same object; comes after its release.
class IPointerClick
{
public:
    virtual void OnPointerClick(PointerEvent &aEvent) = 0;

protected:
    ~IPointerClick() = default;
};

/// Told to all objects above too: whoever enters a button's label has entered the button.
class IPointerEnter
{
public:
    virtual void OnPointerEnter(PointerEvent &aEvent) = 0;

protected:
    ~IPointerEnter() = default;
};

class IPointerExit
{
public:
    virtual void OnPointerExit(PointerEvent &aEvent) = 0;

protected:
    ~IPointerExit() = default;
};

/// Pressed where a drag may follow.
class IPotentialDrag
{
public:
    virtual void OnPotentialDrag(PointerEvent &aEvent) = 0;

protected:
    ~IPotentialDrag() = default;
};

class IBeginDrag
{
public:
    virtual void OnBeginDrag(PointerEvent &aEvent) = 0;

protected:
    ~IBeginDrag() = default;
};

/// Without it, there is no dragging.
class IDrag
{
public:
    virtual void OnDrag(PointerEvent &aEvent) = 0;
    /// Otherwise the drag is for whoever is above.
    virtual bool TakesPointer() const { return true; }
    /// Whom it leaves a drag that begins like that, or none. Nobody on its own object hears of it then.
    virtual SceneObject *LeavesTo(const PointerEvent & /*aEvent*/) const { return nullptr; }

protected:
    ~IDrag() = default;
};

class IEndDrag
{
public:
    virtual void OnEndDrag(PointerEvent &aEvent) = 0;

protected:
    ~IEndDrag() = default;
};

/// Something else was dragged here.
class IDrop
{
public:
    virtual void OnDrop(PointerEvent &aEvent) = 0;

protected:
    ~IDrop() = default;
};

class IScroll
{
public:
    virtual void OnScroll(PointerEvent &aEvent) = 0;

protected:
    ~IScroll() = default;
};

class ISelect
{
public:
    virtual void OnSelect() = 0;

protected:
    ~ISelect() = default;
};

class IDeselect
{
public:
    virtual void OnDeselect() = 0;

protected:
    ~IDeselect() = default;
};

/// In every frame, for the selected object.
class IUpdateSelected
{
public:
    virtual void OnUpdateSelected() = 0;

protected:
    ~IUpdateSelected() = default;
};

/// Enter was pressed on the selected object.
class ISubmit
{
public:
    virtual void OnSubmit() = 0;

protected:
    ~ISubmit() = default;
};
}
