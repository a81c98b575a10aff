#pragma once

#include "client/lua/Callbacks.h"
#include "engine/physics/FlatContact.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Game::Instance
{
/// Tells scripts the names of the objects that come into its own object's flat triggers, and leave them.
class SpriteTriggerListener : public Engine::Component, public Engine::IFlatListener, public Engine::IReused
{
public:
    using ActionString = Framework::LuaIntegration::ActionString;

    void AddTriggerEntListener(const ActionString &aFunc) { mTriggerEntEvt += aFunc; }
    void AddTriggerExitListener(const ActionString &aFunc) { mTriggerExitEvt += aFunc; }
    /// Removes the function that was added last, if several are equal.
    void RemoveTriggerEntListener(const ActionString &aFunc) { mTriggerEntEvt -= aFunc; }
    void RemoveTriggerExitListener(const ActionString &aFunc) { mTriggerExitEvt -= aFunc; }
    void ForgetListeners() override { mTriggerEntEvt = mTriggerExitEvt = nullptr; }

    void OnTouch(const Engine::FlatContact &aContact) override { Tell(mTriggerEntEvt, aContact); }
    void OnPart(const Engine::FlatContact &aContact) override { Tell(mTriggerExitEvt, aContact); }
    void OnDestroy() override { ForgetListeners(); }

private:
    void Tell(const ActionString &aListeners, const Engine::FlatContact &aContact) const;

    ActionString mTriggerEntEvt, mTriggerExitEvt;
};
}
