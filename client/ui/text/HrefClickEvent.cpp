/*
 * Installs a listener in a link event that several owners may share, or detaches one owner from
 * it.
 */
#include "client/ui/text/HrefClickEvent.h"

#include "engine/core/Describe.h"

static const auto description =
    Engine::Describe<HrefClickEvent, Engine::EventBase>("SpriteText.HrefClickEvent").Constructor();

void HrefClickEvent::Register(std::shared_ptr<HrefClickEvent> &aEvent, const Action &aAction)
{
    if (!aEvent) aEvent = std::make_shared<HrefClickEvent>();
    aEvent->Set(aAction);
}

void HrefClickEvent::Forget(std::shared_ptr<HrefClickEvent> &aEvent)
{
    // Only the caller's pointer changes; other holders keep the old event.
    aEvent = aEvent ? std::make_shared<HrefClickEvent>(*aEvent) : std::make_shared<HrefClickEvent>();
}
