#include "client/world/battle/EventManager.h"

#include "engine/core/Describe.h"

using Engine::Describe;

static const auto description =
    Describe<EventManager, Engine::Component>("EventManager")
        .Members<&EventManager::RegisterEvent, &EventManager::UnRegisterEvent, &EventManager::NotifyEvent>()
        .Property<&EventManager::Instance>();
using Type = EventManager::EventType;
static const auto type = Describe<Type>("EventManager.EventType")
                             .Members<Type::BattleStart, Type::BattleEnd, Type::ReadyToBossDie, Type::ReadyToEndBattle,
                                      Type::MoveCameraUp, Type::EnemyFleetStartMove>();
static const auto arg =
    Describe<EventManager::EventArg>("EventManager.EventArg").Derived<&EventManager::EventArg::EType>();

void EventManager::NotifyEvent(EventType etype)
{
    mHandlers[etype].Each([](auto &&aCall) { Engine::Guard("a listener to a staged battle", aCall); }, EventArg{etype});
}
