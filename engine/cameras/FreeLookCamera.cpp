/*
 * Places a camera on a curve through three orbits, by Y, while the base class turns it round what
 * it follows. ArmAt() gives the place before that turn, and JumpTo() goes the other way, from a
 * place in the world to X and Y.
 */
#include "engine/cameras/FreeLookCamera.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto orbit = Describe<CameraOrbit>("Engine.CameraOrbit")
                              .Constructor<>()
                              .Constructor<float, float>()
                              .Members<&CameraOrbit::Height, &CameraOrbit::Radius>();
static const auto description = Describe<FreeLookCamera, OrbitCamera>("Engine.FreeLookCamera")
                                    .Members<&FreeLookCamera::Y, &FreeLookCamera::Top, &FreeLookCamera::Middle,
                                             &FreeLookCamera::Bottom, &FreeLookCamera::JumpTo>();

/// A smooth way from -1 by 0 to 1, which never leaves the range of the values that it joins.
static float Between(float aBottom, float aMiddle, float aTop, float aPart)
{
    const float below = aMiddle - aBottom, above = aTop - aMiddle;
    // The harmonic mean is at most twice the smaller step, so the curve can't overshoot; where the
    // middle is a peak or a dip, it is level. Heights 1, 4 and 8 give 2 * 3 * 4 / 7, about 3.4.
    const float slope = below * above > 0 ? 2 * below * above / (below + above) : 0;
    return aMiddle + slope * aPart + (aPart < 0 ? slope - below : above - slope) * aPart * aPart;
}

Vector3 FreeLookCamera::ArmAt(float aY) const
{
    const float part = glm::clamp(aY, 0.0f, 1.0f) * 2 - 1;
    return {0, Between(Bottom.Height, Middle.Height, Top.Height, part),
            -Between(Bottom.Radius, Middle.Radius, Top.Radius, part)};
}

void FreeLookCamera::JumpTo(const Vector3 &aPosition, const Quaternion &aRotation)
{
    Transform().SetPosition(aPosition);
    Transform().SetRotation(aRotation);
    if (!Follow) return;

    const Vector3 reach = aPosition - Follow->Position();
    const Vector2 level(reach.x, reach.z);
    // The arm points along -z, hence the minus signs. Straight above or below, only the rotation
    // set before tells a heading.
    X = (level == Vector2(0) ? Transform().Angles().y : glm::degrees(std::atan2(-level.x, -level.y))) - HeadingBias;

    const auto distance = [&](float aY) { return glm::distance(ArmAt(aY), Vector3(0, reach.y, -glm::length(level))); };
    constexpr int STEPS = 1000;
    // The heading is settled, so height and level distance are enough to compare; of equals, the
    // lowest Y stays.
    Y = 0;
    for (int i = 1; i <= STEPS; ++i)
        if (const float y = float(i) / STEPS; distance(y) < distance(Y)) Y = y;
    CatchUp();
}
}
