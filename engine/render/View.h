#pragma once

#include "engine/core/Maths.h"

#include <array>

namespace Engine
{
/// The part of the world that a camera can see.
class View
{
public:
    /// From the world to the picture, whose edges are at -1 and 1.
    explicit View(const Matrix &aToView);

    /// Whether any of it may be seen. A place that is no number never is: it could not be sorted.
    bool Sees(const Bounds &aBounds) const
    {
        const auto reach = [&](const Vector4 &aPlane) {
            return glm::dot(Vector3(aPlane), aBounds.Center) + aPlane.w +
                   glm::dot(glm::abs(Vector3(aPlane)), aBounds.Extents);
        };
        return reach(mPlanes[0]) > 0 && reach(mPlanes[1]) > 0 && reach(mPlanes[2]) > 0 && reach(mPlanes[3]) > 0 &&
               reach(mPlanes[4]) >= 0 && reach(mPlanes[5]) >= 0;
    }

private:
    std::array<Vector4, 6> mPlanes; // look inwards: left, right, bottom, top, near and far
};
}
