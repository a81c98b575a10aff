/*
 * Turns keys and mouse into the movement and rotation of a transform. Begin has to come before the
 * first Look, which goes on from the angles it took.
 */
#include "client/fight/FreeFlight.h"

#include "engine/input/Input.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace FightDemo
{
void FreeFlight::Begin(const Transform &aPlace)
{
    const Vector3 way = aPlace.Forward();
    // Rounding can push the length past 1, where asin gives no number. The sign is left to
    // mLooksUp: looking up by 30 degrees gives 30 here, and the first turn makes it -30.
    mPitchAng = glm::degrees(std::asin(std::min(std::abs(way.y), 1.0f)));
    const bool isSteep = std::hypot(way.x, way.z) < 1e-3f; // where no way is forward
    mYawAng = isSteep ? aPlace.Angles().y : glm::degrees(std::atan2(way.x, way.z));
    mLooksUp = way.y > 0;
}

void FreeFlight::Fly(Transform &aPlace) const
{
    const auto steer = [](char aMore, char aLess)
    { return float(Input::IsKeyDown(EKey(aMore))) - float(Input::IsKeyDown(EKey(aLess))); };
    aPlace.Move(Vector3(steer('D', 'A'), 0, steer('W', 'S')) * camSpeed);
}

void FreeFlight::Look(Transform &aPlace)
{
    const bool isHeld = Input::IsDown(1);
    Input::LockCursor(isHeld);
    if (!isHeld) return;
    if (std::exchange(mLooksUp, false)) mPitchAng = -mPitchAng;
    // Speeds are in radians: 0.1 for an axis value of 1 turns by about 5.7 degrees. The limits
    // keep the camera from tipping over.
    mPitchAng = std::clamp(mPitchAng - glm::degrees(verticalSpeed * Input::Axis("Mouse Y")), -90.0f, 90.0f);
    mYawAng += glm::degrees(horizontalSpeed * Input::Axis("Mouse X"));
    aPlace.SetRotation(FromEuler({mPitchAng, mYawAng, 0}));
}
}
