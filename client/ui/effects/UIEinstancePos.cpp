/*
 * Describes a component that has no members and no behaviour of its own.
 */
#include "client/ui/effects/UIEinstancePos.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UIEinstancePos, Component>("Quillmark.Framework.UI.UIEinstancePos");
}
