/*
 * Passes pointer events on to the listeners of its object, for the main pointer only.
 */
#include "client/ui/widgets/EventTriggerListener.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<EventTriggerListener, Component>("EventTriggerListener");

EventTriggerListener &EventTriggerListener::GetListener(SceneObject &aObject)
{
    return *aObject.GetOrAdd<EventTriggerListener>();
}

void EventTriggerListener::Raise(const UIDelegate &aListeners, const PointerEvent &aEvent) const
{
    // Each listener has its own guard, so an error in one doesn't keep the others from being
    // called.
    if (aEvent.IsMain()) aListeners.Each([](auto &&aCall) { Guard("a listener of a pointer", aCall); }, &Owner());
}
