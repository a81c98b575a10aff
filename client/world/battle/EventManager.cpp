/*
 * Keeps a list of handlers for each event type and calls them in the order in which they were
 * registered. NotifyEvent calls them directly, so an event raised by a handler is dealt with
 * before the first one goes on to its next handler.
 */
#include "client/world/battle/EventManager.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<EventManager, Component>("EventManager")
        .Members<&EventManager::RegisterEvent, &EventManager::UnRegisterEvent, &EventManager::NotifyEvent>()
        .Property<&EventManager::Instance>();
using Event = EventManager::EventType;
static const auto type = Describe<Event>("EventManager.EventType")
                             .Members<Event::BattleStart, Event::BattleEnd, Event::ReadyToBossDie,
                                      Event::ReadyToEndBattle, Event::MoveCameraUp, Event::EnemyFleetStartMove>();
static const auto arg =
    Describe<EventManager::EventArg>("EventManager.EventArg").Derived<&EventManager::EventArg::EType>();

void EventManager::RegisterEvent(EventType etype, const EventHandler &handler)
{
    // Empty handlers are left out, so the lists hold only ones that could be called when they
    // came.
    if (handler) mHandlers[etype].push_back(handler);
}

void EventManager::UnRegisterEvent(EventType etype, const EventHandler &handler)
{
    std::vector<EventHandler> &handlers = mHandlers[etype];
    const auto first = std::ranges::find(handlers, handler);
    if (first != handlers.end()) handlers.erase(first);
}

void EventManager::NotifyEvent(EventType etype)
{
    // Because of the copy, a handler added meanwhile first hears the next event, and one taken
    // away meanwhile is still called this time unless it is gone.
    for (const EventHandler &handler : std::vector(mHandlers[etype])) // handlers may change the list
        if (!handler.IsGone()) Guard("a listener to a staged battle", [&] { handler(EventArg{etype}); });
}
