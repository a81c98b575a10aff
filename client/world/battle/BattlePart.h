#pragma once

#include "client/world/battle/EventManager.h"

/// Takes part in a staged battle: hears how far it has come, and tells the others.
class BattlePart : public Engine::Component
{
protected:
    /// The battle's own, on its object or above; otherwise the scene's, or none. It stays with that one.
    EventManager *Events();
    void Listen(EventManager::EventType aType, const Engine::Delegate<void()> &aCall);
    void Raise(EventManager::EventType aType);

private:
    Engine::Ref<EventManager> mEvents;
};
