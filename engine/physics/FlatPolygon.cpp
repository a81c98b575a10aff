/*
 * Carries the points over one by one in their order; Parts() later deals with their direction and
 * with hollows.
 */
#include "engine/physics/FlatPolygon.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<FlatPolygon, FlatCollider>("Engine.FlatPolygon").Property<&FlatPolygon::Points, &FlatPolygon::SetPoints>();

FlatOutline FlatPolygon::Outline(const FlatPlacement &aPlacement) const
{
    FlatOutline outline;
    for (const Vector2 &point : mPoints) outline.Corners.push_back(aPlacement * Vector3(point, 1));
    return outline;
}
}
