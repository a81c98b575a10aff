/*
 * Offers the particle systems on the direct children as numbered effects: Init gathers them, then
 * Find tells where one is and Show plays it. Both need a number within the list.
 */
#include "client/world/battle/FireRandomEffect.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<FireRandomEffect, RandomEffect>("FireRandomEffect").Members<&FireRandomEffect::particles>();

void FireRandomEffect::Init()
{
    particles.clear();
    // Children without a system are skipped, so numbers can differ from child positions: if only
    // the second child has one, it is effect 0.
    for (const Engine::Transform *child : Transform().Children())
        if (auto *system = child->Owner().Get<ParticleSystem>()) particles.emplace_back(system);
}

Engine::Transform *FireRandomEffect::Find(int32_t aEffect) const
{
    const ParticleSystem *system = particles[size_t(aEffect)].Get();
    return system ? &system->Transform() : nullptr;
}

void FireRandomEffect::Show(int32_t aEffect) { Props::Play(particles[size_t(aEffect)].Get()); }
