/*
 * Tells how light falls on a body, and hands its mesh to the painter part by part, each with its
 * material.
 */
#include "engine/render/LitRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/render/ReflectionProbe.h"

namespace Engine
{
static const auto description =
    Describe<LitRenderer, Drawable>("Engine.LitRenderer")
        .Members<&LitRenderer::MoreMaterials, &LitRenderer::CastsShadows, &LitRenderer::TakesShadows,
                 &LitRenderer::Lightmap, &LitRenderer::LightmapPlace>();

Reception LitRenderer::Reception() const
{
    // An unused place is zeroed, so that receptions don't differ by it alone.
    return {Transform().Layer(), TakesShadows, Lightmap, Lightmap < 0 ? Vector4(0) : LightmapPlace,
            ReflectionProbe::For(*this)};
}

void LitRenderer::DrawParts(Painter &aPainter, Mesh &aMesh, const Matrix &aToWorld, const MeshBuffer *aPose) const
{
    Engine::Material *material = Material();
    for (size_t part = 0; part < aMesh.Parts().size(); ++part)
    {
        // With one further material, part 0 takes `Material`, part 1 the further one, and part 2
        // keeps that.
        if (part > 0 && part <= MoreMaterials.size()) material = MoreMaterials[part - 1].Get();
        aPainter.Add(aMesh, part, material, aToWorld, aPose);
    }
}
}
