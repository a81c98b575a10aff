#include "client/ui/widgets/TransparentGraphic.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<TransparentGraphic, Graphic>("TransparentGraphic").AlsoNamed("Quillmark.UI.NonDrawRaycast");

void TransparentGraphic::OnEnable()
{
    Graphic::OnEnable();
    Graphic::MarkMesh(); // its rect may have changed while it was off
}
