/*
 * Treats each direct child as one hit made of several particle systems. Init groups the systems by
 * child, Find leads from a group back to its child, and Show switches that child on and plays the
 * group.
 */
#include "client/world/battle/HitRandomEffect.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<HitRandomEffect, RandomEffect>("HitRandomEffect").Members<&HitRandomEffect::particles>();

void HitRandomEffect::Init()
{
    particles.clear();
    for (const Engine::Transform *child : Transform().Children())
    {
        // A child without systems still gets its empty group, so the effect's number stays the
        // child's position.
        auto &group = particles.emplace_back();
        for (ParticleSystem *system : child->Owner().GetAllBelow<ParticleSystem>()) group.emplace_back(system);
    }
}

Engine::Transform *HitRandomEffect::Find(int32_t aEffect) const
{
    const auto &group = particles[size_t(aEffect)];
    // The first system may lie deeper, so the loop climbs until it reaches the direct child; it
    // ends with null if the system is no longer below this object.
    Engine::Transform *found = group.empty() || !group.front() ? nullptr : &group.front()->Transform();
    while (found && found->Parent() != &Transform()) found = found->Parent();
    return found;
}

void HitRandomEffect::Show(int32_t aEffect)
{
    // Needs an effect for which Find gives an object, and comes before the systems play.
    Find(aEffect)->Owner().SetActive(true);
    for (const auto &system : std::vector(particles[size_t(aEffect)])) Props::Play(system.Get());
}
