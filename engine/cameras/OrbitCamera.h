#pragma once

#include "engine/cameras/VirtualCamera.h"

namespace Engine
{
/// Goes round what it follows, with its offset, and faces that unless told to look at something else.
class OrbitCamera : public VirtualCamera
{
public:
    /// The side of the world that it sees, in degrees: 0 is along z, 90 along x.
    float HeadingBias = 0;
    /// How far it has been turned from there: a place for what players do.
    float X = 0;

protected:
    std::optional<float> Heading() const override { return HeadingBias + X; }
    Vector3 Reach() const final;
    /// The same, before it is turned.
    virtual Vector3 Arm() const { return Offset; }
};
}
