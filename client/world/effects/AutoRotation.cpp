/*
 * Adds speed times rotVec times the frame's time to angles of its own, and writes them to the
 * transform.
 */
#include "client/world/effects/AutoRotation.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description =
    Describe<AutoRotation, Component>("AutoRotation").Members<&AutoRotation::speed, &AutoRotation::rotVec>();

void AutoRotation::OnCreate()
{
    mAngles = glm::dvec3(Transform().Angles());
    mVersion = Transform().Version();
}

void AutoRotation::OnUpdate()
{
    const Vector3 step = rotVec * speed * Time::Delta();
    // Even without a step the angles are written again when something else has changed the
    // transform.
    if (step == Vector3(0) && Transform().Version() == mVersion) return;
    mAngles = glm::mod(mAngles + glm::dvec3(step), 360.0);
    Transform().SetAngles(Vector3(mAngles));
    mVersion = Transform().Version();
}
