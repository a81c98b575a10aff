/*
 * Overwrites the alpha of each vertex with that of the label's colour and leaves red, green and
 * blue alone; without a label nothing changes.
 */
#include "client/ui/text/TextAlphaUpdater.h"

#include "engine/core/Describe.h"
#include "engine/ui/Label.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<TextAlphaUpdater, MeshEffect>("Quillmark.Framework.UI.TextAlphaUpdater");

void TextAlphaUpdater::Change(UIMesh &aMesh, bool)
{
    const auto *label = Owner().Get<Label>();
    if (!label) return;
    const uint8_t alpha = ToPixel(label->Color()).a;
    for (Vertex &vertex : aMesh.Own()) vertex.Color.a = alpha;
}
}
