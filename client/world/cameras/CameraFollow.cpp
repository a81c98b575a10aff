/*
 * Moves an object part of the way towards its target's position plus an offset in each late
 * update, and turns it to the target if wanted.
 */
#include "client/world/cameras/CameraFollow.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::CameraTool
{
static const auto description =
    Describe<CameraFollow, Component>("Quillmark.CameraTool.CameraFollow")
        .Members<&CameraFollow::target, &CameraFollow::laziness, &CameraFollow::lookAtTarget,
                 &CameraFollow::takeOffsetFromInitialPos, &CameraFollow::generalOffset,
                 &CameraFollow::whereCameraShouldBe, &CameraFollow::Clear>();

void CameraFollow::OnStart()
{
    if (takeOffsetFromInitialPos && target) generalOffset = Transform().Position() - target->Position();
}

void CameraFollow::OnLateUpdate()
{
    if (!target) return;
    whereCameraShouldBe = target->Position() + generalOffset;
    // With laziness 10 and 5 units left, it goes 0.5 now and 0.45 in the next frame. The clamp
    // keeps a laziness below 1 from overshooting.
    const Vector3 way = (whereCameraShouldBe - Transform().Position()) * glm::clamp(1 / laziness, 0.0f, 1.0f);
    if (!std::isfinite(glm::length(way))) return; // the camera would never come back from there
    Transform().Move(way, true);
    if (lookAtTarget) Transform().LookAt(target->Position());
}
}
