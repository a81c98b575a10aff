/*
 * Remembers whether its object is seen and tells listeners of it. OnVisible and OnInvisible both
 * end in Tell, and RegisterVisibleListener reads the state that Tell has left.
 */
#include "client/objects/VisibleCheckBehaviour.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework
{
static const auto description =
    Describe<VisibleCheckBehaviour, Component>("Quillmark.Framework.VisibleCheckBehaviour")
        .Members<&VisibleCheckBehaviour::ObjectId, &VisibleCheckBehaviour::RegisterVisibleListener,
                 &VisibleCheckBehaviour::UnRegisterVisibleListener, &VisibleCheckBehaviour::OnVisible,
                 &VisibleCheckBehaviour::OnInvisible, &VisibleCheckBehaviour::OnDestroy>()
        .AlsoNamed("Quillmark.Public.VisibleCheckBehaviour");

void VisibleCheckBehaviour::RegisterVisibleListener(const ActionBool &aListener)
{
    mVisibleListeners += aListener;
    // Only the new listener is called, and only for true: on an unseen object it hears nothing
    // until the next change.
    if (mVisible) aListener(true);
}

void VisibleCheckBehaviour::Tell(bool aVisible)
{
    // Set before the calls, so that a listener registered during them meets the new state.
    mVisible = aVisible;
    mVisibleListeners.Each([this](auto &&aCall) { Guard([this] { return "a listener of " + ToText(); }, aCall); },
                           aVisible);
}
}
