/*
 * Copies the target's position in every update; without a target, the object stays put.
 */
#include "client/world/sea/FollowTarget.h"

#include "engine/core/Describe.h"

static const auto description =
    Engine::Describe<FollowTarget, Engine::Component>("FollowTarget").Members<&FollowTarget::target>();

void FollowTarget::OnUpdate()
{
    if (target) Transform().SetPosition(target->Position());
}
