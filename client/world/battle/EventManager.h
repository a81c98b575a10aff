#pragma once

#include "engine/core/Delegate.h"
#include "engine/scene/Component.h"

#include <map>
#include <vector>

/// Through it, all that takes part in a staged battle tells the others how far it has come.
class EventManager : public Engine::Component
{
public:
    enum class EventType : int32_t
    {
        BattleStart,
        BattleEnd,
        ReadyToBossDie,
        ReadyToEndBattle,
        MoveCameraUp,
        EnemyFleetStartMove,
    };

    struct EventArg
    {
        EventType etype;
        EventType EType() const { return etype; }
    };
    /// Scripts register functions as well.
    using EventHandler = Engine::Delegate<void(const EventArg &)>;

    /// The manager that came into the scene last, or none.
    static EventManager *Instance() { return sInstance.Get(); }

    /// Adds a handler. One that is registered twice is called twice.
    void RegisterEvent(EventType etype, const EventHandler &handler);
    /// Takes away the first that is equal.
    void UnRegisterEvent(EventType etype, const EventHandler &handler);
    void NotifyEvent(EventType etype);

    void OnCreate() override { sInstance = this; }

private:
    static inline Engine::Ref<EventManager> sInstance;

    std::map<EventType, std::vector<EventHandler>> mHandlers;
};
