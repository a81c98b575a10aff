#include "engine/skeleton/SkeletonGraphic.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    SkeletonFigure::Describe<SkeletonGraphic>(Describe<SkeletonGraphic, Graphic>("Engine.SkeletonGraphic"));

void SkeletonGraphic::OnEnable()
{
    Graphic::OnEnable();
    SwitchOn();
}

void SkeletonGraphic::OnDisable()
{
    SwitchOff();
    Graphic::OnDisable();
}

Texture *SkeletonGraphic::Picture() const
{
    return Pose() && !Pose()->Runs().empty() ? Pose()->Runs().front().Sheet.Get() : nullptr;
}

void SkeletonGraphic::Fill(UIMesh &aMesh)
{
    if (!Pose()) return;
    const Pixel color = ToPixel(Color());
    aMesh.AddQuads(Pose()->Quads());
    for (Vertex &corner : aMesh.Vertices)
    {
        corner.Position *= Unit();
        corner.Color = Times(corner.Color, color);
    }
}
}
