/*
 * A shape with corners of your choice, convex or not, which starts as a unit square; setting other
 * points has it made again.
 */
#pragma once

#include "engine/physics/FlatCollider.h"

namespace Engine
{
class FlatPolygon : public FlatCollider
{
public:
    /// Its corners one after the other, either way round.
    const std::vector<Vector2> &Points() const { return mPoints; }
    void SetPoints(std::vector<Vector2> aPoints) { Store(mPoints, std::move(aPoints)); }

    FlatOutline Outline(const FlatPlacement &aPlacement) const override;

private:
    std::vector<Vector2> mPoints{{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
};
}
