/*
 * Passes the flat contacts of its object on to script listeners. OnTouch and OnPart both come
 * through Tell, each with its own list, so the same contacts are left out of both.
 */
#include "client/objects/SpriteTriggerListener.h"

#include "engine/core/Describe.h"
#include "engine/physics/FlatCollider.h"

using namespace Engine;

namespace Quillmark::Game::Instance
{
using Listener = SpriteTriggerListener;

static const auto description = Describe<Listener, Component>("Quillmark.Game.Instance.SpriteTriggerListener")
                                    .Members<&Listener::AddTriggerEntListener, &Listener::RemoveTriggerEntListener,
                                             &Listener::AddTriggerExitListener, &Listener::RemoveTriggerExitListener>();

void Listener::Tell(const ActionString &aListeners, const FlatContact &aContact) const
{
    // Name() below needs the other object, so a contact without one ends here, as do solid ones.
    if (aContact.IsSolid || !aContact.Other) return;
    aListeners.Each([this](auto &&aCall) { Guard([this] { return "a listener of " + ToText(); }, aCall); },
                    std::string(aContact.Other->Name()));
}
}
