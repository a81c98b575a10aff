#include "engine/render/LitRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/ReflectionProbe.h"

namespace Engine
{
static const auto description = Describe<LitRenderer, Drawable>("Engine.LitRenderer")
                                    .Members<&LitRenderer::CastsShadows, &LitRenderer::TakesShadows,
                                             &LitRenderer::Lightmap, &LitRenderer::LightmapPlace>();

Reception LitRenderer::Reception() const
{
    return {Owner().Layer(), TakesShadows, Lightmap, Lightmap < 0 ? Vector4(0) : LightmapPlace,
            ReflectionProbe::For(*this)};
}
}
