/*
 * Describes the type as a Component under its name, without members of its own.
 */
#include "client/ui/animation/StateAnimationType.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<StateAnimationType, Component>("Quillmark.Framework.UI.StateAnimationType");
}
