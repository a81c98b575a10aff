/*
 * Starts one routine per listed object whenever it is enabled; each waits for its own delay, then
 * switches its object on.
 */
#include "client/world/effects/PhysicalSyatemDelay.h"

#include "engine/core/Describe.h"
#include "engine/scene/Routine.h"

using namespace Engine;

static const auto part =
    Describe<DelaySystem>("DelaySystem").Constructor<>().Members<&DelaySystem::rootNode, &DelaySystem::delay>();

namespace Quillmark::ExTools
{
static const auto description = Describe<PhysicalSyatemDelay, Component>("Quillmark.ExTools.PhysicalSyatemDelay")
                                    .Members<&PhysicalSyatemDelay::delaySystem>();

// Takes its part by value: the routine outlives the loop in `OnEnable`, where a reference would
// dangle.
static Routine Appear(DelaySystem aPart)
{
    co_await Seconds(double(aPart.delay));
    if (aPart.rootNode) aPart.rootNode->SetActive(true);
}

void PhysicalSyatemDelay::OnEnable()
{
    for (const DelaySystem &each : std::vector(delaySystem)) Start(Appear(each));
}
}
