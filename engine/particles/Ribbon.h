#pragma once

#include "engine/particles/Eye.h"
#include "engine/render/Vertex.h"

#include <span>
#include <vector>

namespace Engine
{
/// A band along a line, turned towards whoever looks at it.
struct RibbonPoint
{
    Vector3 Position;
    float Width;
    Pixel Color;
    /// Along the picture, from 0 to 1.
    float Along;
};

/// Adds what shows it.
void AddRibbon(std::span<const RibbonPoint> aPoints, const Eye &aEye, std::vector<Quad> &aQuads);
}
