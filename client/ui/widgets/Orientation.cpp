/*
 * Describes the enum's two values to the engine under its full name.
 */
#include "client/ui/widgets/Orientation.h"

#include "engine/core/Describe.h"

namespace Quillmark::UI
{
static const auto description =
    Engine::Describe<Orientation>("Quillmark.UI.Orientation").Members<Orientation::Horizontal, Orientation::Vertical>();
}
