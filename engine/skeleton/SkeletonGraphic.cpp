/*
 * Puts the quads of a pose on a canvas. Being enabled or disabled switches the figure on or off; a
 * change marks the mesh, and Fill then builds it anew from the pose's runs.
 */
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
    mLayers.clear();
    if (!Pose()) return;
    const Pixel color = ToPixel(Color());
    const std::span quads = Pose()->Quads();
    size_t begin = 0;
    for (const SkeletonPose::Run &run : Pose()->Runs())
    {
        // The first run belongs to the mesh with the texture that Picture gives; later ones get
        // layers with their own sheets, in drawing order.
        UIMesh &mesh = begin == 0 ? aMesh : mLayers.emplace_back(Layer{{}, run.Sheet}).Mesh;
        mesh.AddQuads(quads.subspan(begin, run.End - begin));
        for (Vertex &corner : mesh.Vertices())
        {
            corner.Position *= Unit();
            corner.Color = Times(corner.Color, color);
        }
        begin = run.End;
    }
}
}
