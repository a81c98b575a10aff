#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Tools
{
/// Where in a scene a tool is to look at the terrain, and how. In the game it does nothing.
class TerrainProbe : public Engine::Component
{
public:
    float scanResolution = 0.5f, slopeThreshold = 0.3f;
    bool hide = false, drawNonFeature = false, persistGuides = true, drawScanRays = false;
    float crossSize = 0.2f;
    /// Set by the tool.
    Engine::Delegate<void(int32_t)> DrawGuides;

    /// Is called by an editor whenever it draws the scene.
    void OnDrawGuides() const;
};
}
