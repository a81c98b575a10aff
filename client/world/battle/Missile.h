#pragma once

#include "engine/animation/Animation.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/LitRenderer.h"
#include "engine/scene/Routine.h"

/// What a ship of a staged battle shoots: it flies as its object's default clip says, and bursts at the end. Between
/// its flights it isn't seen.
class Missile : public Engine::Component
{
public:
    /// Seconds from the burst to the end of the clip.
    float hitEffectTimeOffset = 0.1f;
    // Its own and those below, unless told otherwise.
    Engine::Ref<Engine::Animation> animation;
    Engine::Ref<Engine::LitRenderer> meshRenderer;
    std::vector<Engine::Ref<Engine::ParticleSystem>> particles;

    /// Begins anew if it is still on its way.
    void Play();
    void PlayMissileExplode();

    void OnCreate() override;
    void OnEnable() override { Show(false); }

private:
    Engine::Routine Burst(float aSeconds);
    void Show(bool aVisible);

    int64_t mFlight = 0;
};
