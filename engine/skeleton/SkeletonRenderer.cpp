/*
 * Carries the pose's quads from the figure's space into the world with the object's matrix, tints
 * them and hands them to the painter, run by run. Kind and Draw read the pose without a check, so
 * they need IsFor to be true first. Switching on comes after the base class is enabled, switching
 * off before it is disabled.
 */
#include "engine/skeleton/SkeletonRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description = SkeletonFigure::Describe<SkeletonRenderer>(
    Describe<SkeletonRenderer, Drawable>("Engine.SkeletonRenderer").Members<&SkeletonRenderer::Color>());

void SkeletonRenderer::OnEnable()
{
    Drawable::OnEnable();
    SwitchOn();
}

void SkeletonRenderer::OnDisable()
{
    SwitchOff();
    Drawable::OnDisable();
}

Bounds SkeletonRenderer::Bounds() const
{
    return (Pose() ? Pose()->Bounds() : Engine::Bounds()).Through(Transform().ToWorld());
}

int32_t SkeletonRenderer::Kind() const
{
    // Needs at least one run. Only the first sheet counts here, though Draw may use several.
    const Texture *sheet = Pose()->Runs().front().Sheet.Get();
    return sheet ? sheet->InstanceId() : 0;
}

void SkeletonRenderer::Draw(Painter &aPainter)
{
    const Matrix &place = Transform().ToWorld();
    const Vector3 x(place[0]), y(place[1]), origin(place[3]);
    const float pixels = aPainter.PixelsPerUnit(origin);
    const Pixel color = ToPixel(Color);
    const std::vector<Quad> &quads = Pose()->Quads();
    size_t next = 0;
    for (const SkeletonPose::Run &run : Pose()->Runs())
    {
        Texture *sheet = run.Sheet.Get();
        if (!sheet)
        {
            // Quads are counted through all runs: without this step the next run would begin with
            // quads of this one.
            next = run.End;
            continue;
        }
        const Vector2 texels(sheet->Width(), sheet->Height());
        for (; next < run.End; ++next)
        {
            Quad quad = quads[next];
            for (Vertex &corner : quad)
            {
                corner.Position = origin + x * corner.Position.x + y * corner.Position.y;
                corner.Color = Times(corner.Color, color);
            }
            // Compares the diagonal in pixels with that in texels: 100 texels on fewer than 70
            // pixels ask for mipmaps.
            const bool isSmall = glm::distance(quad[0].Position, quad[2].Position) * pixels <
                                 glm::length((quad[2].Uv - quad[0].Uv) * texels) * 0.7f;
            aPainter.Add(quad, {.Material = Material(), .Picture = sheet, .NeedsMipmaps = isSmall});
        }
    }
}
}
