#pragma once

#include "client/lua/Callbacks.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Framework
{
/// Tells scripts when cameras begin to see its object, and when none sees it any more.
class VisibleCheckBehaviour : public Engine::Component, public Engine::IReused
{
public:
    using ActionBool = LuaIntegration::ActionBool;

    /// For scripts to recognise it by.
    int32_t ObjectId = -1;

    /// On a visible object, the listener hears so at once.
    void RegisterVisibleListener(const ActionBool &aListener);
    /// Removes the listener that was added last, if several are equal.
    void UnRegisterVisibleListener(const ActionBool &aListener) { mVisibleListeners -= aListener; }
    void ForgetListeners() override { mVisibleListeners = nullptr; }

    /// Scripts may call them too, to force a state.
    void OnVisible() override { Tell(true); }
    void OnInvisible() override { Tell(false); }

    void OnDestroy() override { ForgetListeners(); }

private:
    void Tell(bool aVisible);

    ActionBool mVisibleListeners;
    bool mVisible = false;
};
}
