#pragma once

#include "engine/cameras/OrbitCamera.h"

namespace Engine
{
/// A circle round what a camera follows.
struct CameraOrbit
{
    /// Above it.
    float Height = 0;
    float Radius = 0;
};

/// Moves on a bowl about what it follows, which three orbits span: they take the offset's place.
class FreeLookCamera : public OrbitCamera
{
public:
    /// From 0, the bottom orbit, to 1, the top one.
    float Y = 0.5f;
    CameraOrbit Top{8, 4}, Middle{4, 8}, Bottom{1, 6};

    /// Goes at once to the place on its orbits that is nearest to the position. Without anything to follow, it goes
    /// just there and faces that way.
    void JumpTo(const Vector3 &aPosition, const Quaternion &aRotation);

protected:
    Vector3 Arm() const override { return ArmAt(Y); }

private:
    Vector3 ArmAt(float aY) const;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::CameraOrbit> = true;
