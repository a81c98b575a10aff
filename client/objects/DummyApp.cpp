/*
 * Describes DummyApp to the engine as a component with one member, Dummy.
 */
#include "client/objects/DummyApp.h"

#include "engine/core/Describe.h"

namespace Quillmark::UI
{
static const auto description =
    Engine::Describe<DummyApp, Engine::Component>("Quillmark.UI.DummyApp").Members<&DummyApp::Dummy>();
}
