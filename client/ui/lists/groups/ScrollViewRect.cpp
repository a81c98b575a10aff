/*
 * Describes the class under its dotted name, based on the engine's scroll rect.
 */
#include "client/ui/lists/groups/ScrollViewRect.h"

#include "engine/core/Describe.h"

namespace Quillmark::Framework::UI
{
static const auto description =
    Engine::Describe<ScrollViewRect, Engine::ScrollRect>("Quillmark.Framework.UI.ScrollViewRect");
}
