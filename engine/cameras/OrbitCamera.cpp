/*
 * Turns the arm about the vertical axis by the heading: at 90 degrees, (0, 0, -10) becomes (-10,
 * 0, 0).
 */
#include "engine/cameras/OrbitCamera.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<OrbitCamera, VirtualCamera>("Engine.OrbitCamera").Members<&OrbitCamera::HeadingBias, &OrbitCamera::X>();

Vector3 OrbitCamera::Reach() const { return FromEuler({0, HeadingBias + X, 0}) * Arm(); }
}
