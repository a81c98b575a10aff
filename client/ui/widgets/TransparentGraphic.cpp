#include "client/ui/widgets/TransparentGraphic.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<TransparentGraphic, Graphic>("TransparentGraphic");
static const bool hasSecondName = (ClassOf<TransparentGraphic>().Enter("Quillmark.UI.NonDrawRaycast"), true);

void TransparentGraphic::OnEnable()
{
    Graphic::OnEnable();
    Graphic::MarkMesh(); // its rect may be another one by now
}
