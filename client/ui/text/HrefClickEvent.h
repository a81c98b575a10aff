#pragma once

#include "engine/scene/Event.h"

#include <memory>

/// A link was clicked: its key, and what it shows. Several texts may share one.
class HrefClickEvent : public Engine::Event<std::string, std::string>
{
public:
    using Action = Engine::Delegate<void(std::string, std::string)>;

    /// Puts a listener in the place of all others, also where there was no event.
    static void Register(std::shared_ptr<HrefClickEvent> &aEvent, const Action &aAction);
    /// A new one takes its place, as others may share it.
    static void Forget(std::shared_ptr<HrefClickEvent> &aEvent);
};
