#pragma once

#include "engine/render/Four.h"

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
        const Four sides = mSides.Reach(aBounds), ends = mEnds.Reach(aBounds);
        return (sides[0] > 0) & (sides[1] > 0) & (sides[2] > 0) & (sides[3] > 0) & (ends[0] >= 0) & (ends[1] >= 0);
    }

private:
    /// Four at a time, which look inwards.
    struct Planes
    {
        /// How far it comes in at each.
        Four Reach(const Bounds &aBounds) const
        {
            const Vector3 &center = aBounds.Center, &extents = aBounds.Extents;
            return X * center.x + Y * center.y + Z * center.z + W +
                   (WideX * extents.x + WideY * extents.y + WideZ * extents.z);
        }

        Four X, Y, Z, W, WideX, WideY, WideZ;
    };
    static Planes Turn(const Matrix &aPlanes);

    Planes mSides, mEnds; // left, right, bottom, top; near and far, twice
};
}
