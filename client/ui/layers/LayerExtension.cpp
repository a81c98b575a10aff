/*
 * Describes the marker component under its template name, without any members.
 */
#include "client/ui/layers/LayerExtension.h"

#include "engine/core/Describe.h"

namespace Quillmark::Framework::UI
{
static const auto description =
    Engine::Describe<LayerExtension, Engine::Component>("Quillmark.Framework.UI.LayerExtension");
}
