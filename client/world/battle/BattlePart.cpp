#include "client/world/battle/BattlePart.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

EventManager *BattlePart::Events()
{
    if (mEvents == Ref<EventManager>()) // not asked yet. An ended one has no successor: that would be another battle's
    {
        mEvents = Owner().GetAbove<EventManager>();
        if (!mEvents) mEvents = EventManager::Instance();
    }
    return mEvents.Get();
}

void BattlePart::Listen(EventManager::EventType aType, const Delegate<void()> &aCall)
{
    if (EventManager *events = Events())
        events->RegisterEvent(aType, [aCall](const EventManager::EventArg &) { aCall(); });
}

void BattlePart::Raise(EventManager::EventType aType)
{
    if (EventManager *events = Events()) events->NotifyEvent(aType);
}
