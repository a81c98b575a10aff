#pragma once

#include "engine/scene/Component.h"

/// Calls those functions of a component's callback that are still there: the game's scripts may have ended. What one
/// throws is logged, and the component goes on.
template <class... Args>
void CallBack(const Engine::Component &aComponent, const Engine::Delegate<void(Args...)> &aFunctions,
              const std::type_identity_t<Args> &...aArgs)
{
    aFunctions.Each([&](auto &&aCall) { Engine::Guard([&] { return "a callback of " + aComponent.ToText(); }, aCall); },
                    aArgs...);
}
