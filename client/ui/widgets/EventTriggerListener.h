#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"

/// Tells the client's own code what a finger, or the mouse with its left button, does with an object. What is dragged
/// or scrolled there stays with it: a list around it doesn't move.
class EventTriggerListener : public Engine::Component,
                             public Engine::IPointerEnter,
                             public Engine::IPointerExit,
                             public Engine::IPointerDown,
                             public Engine::IPointerUp,
                             public Engine::IPointerClick,
                             public Engine::IDrag,
                             public Engine::IScroll
{
public:
    using UIDelegate = Engine::Delegate<void(Engine::SceneObject *aObject)>;

    /// The object's listener, made if need be.
    static EventTriggerListener &GetListener(Engine::SceneObject &aObject);

    UIDelegate onPointerEnter, onPointerExit, onPointerDown, onPointerUp, onPointerClick;

    void OnPointerEnter(Engine::PointerEvent &aEvent) override { Raise(onPointerEnter, aEvent); }
    void OnPointerExit(Engine::PointerEvent &aEvent) override { Raise(onPointerExit, aEvent); }
    void OnPointerDown(Engine::PointerEvent &aEvent) override { Raise(onPointerDown, aEvent); }
    void OnPointerUp(Engine::PointerEvent &aEvent) override { Raise(onPointerUp, aEvent); }
    void OnPointerClick(Engine::PointerEvent &aEvent) override { Raise(onPointerClick, aEvent); }
    void OnDrag(Engine::PointerEvent &) override {}
    void OnScroll(Engine::PointerEvent &) override {}

private:
    void Raise(const UIDelegate &aListeners, const Engine::PointerEvent &aEvent) const;
};
