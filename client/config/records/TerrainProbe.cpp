/*
 * Describes the probe's settings and drawing hooks to the engine during static initialization, and
 * passes an editor's draw call on to the delegate.
 */
#include "client/config/records/TerrainProbe.h"

#include "engine/core/Describe.h"

namespace Quillmark::Tools
{
static const auto description =
    Engine::Describe<TerrainProbe, Engine::Component>("Quillmark.Tools.TerrainProbe")
        .Members<&TerrainProbe::scanResolution, &TerrainProbe::slopeThreshold, &TerrainProbe::hide,
                 &TerrainProbe::drawNonFeature, &TerrainProbe::persistGuides, &TerrainProbe::drawScanRays,
                 &TerrainProbe::crossSize, &TerrainProbe::DrawGuides, &TerrainProbe::OnDrawGuides>();

void TerrainProbe::OnDrawGuides() const
{
    // `hide` wins over `persistGuides`.
    if (persistGuides && !hide) DrawGuides(1);
}
}
