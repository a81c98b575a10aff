#pragma once

#include "engine/render/Vertex.h"

#include <span>

namespace Engine
{
/// A window of four straight edges: what lies outside is cut off.
class Crop
{
public:
    /// Upright, in the space whose axes the matrix gives: from the pictures' own space to that one.
    Crop(const Vector2 &aMin, const Vector2 &aMax, const Matrix &aWay = Matrix(1));

    /// The whole of it.
    bool Has(std::span<const Vertex> aCorners) const;
    /// May show some of it.
    bool Sees(const Bounds &aBounds) const;
    /// What can be seen of a polygon. The last quad may have two corners in one place. It holds until the next call.
    std::span<const Quad> Cut(std::span<const Vertex> aCorners) const;

private:
    std::array<Vector4, 4> mEdges; // look inwards
};
}
