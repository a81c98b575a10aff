/*
 * Small helpers for random choice, clips and effects, which accept a null animation or effect.
 */
#include "client/world/battle/Props.h"

#include <random>

using namespace Engine;

// The count must be at least 1: for 0 the upper bound wraps round to the greatest size_t.
size_t Props::Any(size_t aCount)
{
    static std::minstd_rand chance(std::random_device{}());
    return std::uniform_int_distribution<size_t>(0, aCount - 1)(chance);
}

// Stops at the first clip that isn't found, so there is one warning at most.
void Props::Check(const Component &aFor, Animation *aAnimation, std::initializer_list<std::string> aClips)
{
    for (const std::string &clip : aClips)
        if (!aAnimation || !aAnimation->Find(clip))
            return Console::Warn(aFor.ToText() + " has no clip \"" + clip + "\"");
}

float Props::LengthOf(Animation *aAnimation, const std::string &aClip)
{
    const auto state = aAnimation ? aAnimation->Find(aClip) : nullptr;
    return state ? state->Length() : 0;
}

void Props::Play(ParticleSystem *aEffect)
{
    if (!aEffect) return;
    if (!aEffect->Owner().IsActiveInScene()) aEffect->Owner().SetActive(true);
    aEffect->Play(true);
}
