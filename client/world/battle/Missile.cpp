/*
 * Plays one shot of a missile: the clip runs while a routine waits, then the particles start and
 * the mesh is hidden. Play keeps the routine's number in mFlight, by which the next Play can stop
 * it.
 */
#include "client/world/battle/Missile.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

static const auto description = Describe<Missile, Component>("Missile")
                                    .Members<&Missile::hitEffectTimeOffset, &Missile::animation, &Missile::meshRenderer,
                                             &Missile::particles, &Missile::Play, &Missile::PlayMissileExplode>();

void Missile::OnCreate()
{
    if (!animation) animation = Owner().Get<Animation>();
    if (!meshRenderer) meshRenderer = Owner().GetBelow<SkinnedRenderer>();
    if (!meshRenderer) meshRenderer = Owner().GetBelow<LitRenderer>();
    // A list that is already filled is kept; otherwise the effects would be in it twice.
    if (!particles.empty()) return;
    for (ParticleSystem *system : Owner().GetAllBelow<ParticleSystem>()) particles.emplace_back(system);
}

void Missile::Play()
{
    if (!IsActive()) return;
    Show(true);
    if (animation) animation->Play("");
    // A burst that still waits has to go first, or it would hide the mesh in the middle of the new
    // flight.
    Stop(mFlight);
    // A clip of 2 seconds with an offset of 0.1 bursts after 1.9.
    mFlight = Start(Burst(Props::LengthOf(animation.Get(), "") - hitEffectTimeOffset));
}

Routine Missile::Burst(float aSeconds)
{
    co_await Seconds(double(aSeconds));
    PlayMissileExplode();
    Show(false);
}

void Missile::PlayMissileExplode()
{
    for (size_t i = 0; i < particles.size(); ++i) Props::Play(particles[i].Get());
}

void Missile::Show(bool aVisible)
{
    if (meshRenderer) meshRenderer->SetEnabled(aVisible);
}
