#pragma once

#include "client/world/battle/SeaEffect.h"
#include "engine/particles/ParticleSystem.h"

/// The base of effects that consist of particles: they end by themselves.
class RandomEffect : public SeaEffect
{
public:
    /// Above 0, all cells are free again as soon as no battle goes on.
    float elapse = 0;

    /// Finds its parts.
    virtual void Init() = 0;
    /// Is called in each frame of a battle.
    virtual void Tick();
    void Clear() override;

    void OnCreate() override { Init(); }
    void OnUpdate() override;
};
