#include "client/ui/widgets/EventTriggerListener.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<EventTriggerListener, Component>("EventTriggerListener");

EventTriggerListener &EventTriggerListener::GetListener(SceneObject &aObject)
{
    return *aObject.GetOrAdd<EventTriggerListener>();
}

void EventTriggerListener::Raise(const UIDelegate &aEvent) const
{
    aEvent.Each([](auto &&aCall) { Guard("a listener of a pointer", aCall); }, &Owner());
}
