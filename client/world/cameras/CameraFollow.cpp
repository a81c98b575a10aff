#include "client/world/cameras/CameraFollow.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::CameraTool
{
static const auto description =
    Describe<CameraFollow, Component>("Quillmark.CameraTool.CameraFollow")
        .Members<&CameraFollow::target, &CameraFollow::laziness, &CameraFollow::lookAtTarget,
                 &CameraFollow::takeOffsetFromInitialPos, &CameraFollow::generalOffset, &CameraFollow::Clear>();

void CameraFollow::OnStart()
{
    if (takeOffsetFromInitialPos && target) generalOffset = Transform().Position() - target->Position();
}

void CameraFollow::OnLateUpdate()
{
    if (!target) return;
    const Vector3 place = Transform().Position(), goal = target->Position() + generalOffset;
    const float part = laziness > 1 ? 1 / laziness : 1;
    Transform().SetPosition(place + (goal - place) * part);
    if (lookAtTarget) Transform().LookAt(target->Position());
}
}
