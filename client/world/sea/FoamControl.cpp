/*
 * Switches a set of particle systems on or off in each late update, by the height of one
 * transform.
 */
#include "client/world/sea/FoamControl.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto description = Describe<FoamControl, Component>("FoamControl")
                                    .Members<&FoamControl::m_Root, &FoamControl::param1, &FoamControl::param2,
                                             &FoamControl::param3, &FoamControl::parts>();

void FoamControl::OnLateUpdate()
{
    if (!m_Root) return;
    // With the defaults, a height of 0.3 gives 0.5 and foam, 0.4 gives 0 and none. Because of the
    // clamp, a param3 of 1 or more stops all foam.
    const float depth = std::clamp(1 - (m_Root->Position().y - param1) * param2, 0.0f, 1.0f);
    for (const Ref<ParticleSystem> &part : parts)
        if (part) part->Emits = depth > param3;
}
