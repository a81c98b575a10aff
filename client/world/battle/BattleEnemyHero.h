#pragma once

#include "client/world/battle/BattleHero.h"

/// One of the enemy's ships: it sinks after so many attacks of its own, and is there again in the next round. The boss
/// stays until all others have sunk.
class BattleEnemyHero : public BattleHero
{
public:
    int32_t attackCountToDie = 3;
    bool isBoss = false;
    /// Somewhere else than on the ship, as that is switched off when it sinks.
    Engine::Ref<Engine::ParticleSystem> dieEffect;
    int32_t attackCount = 0;
    /// Seconds that it has waited before its first attack ever.
    float waitTime = 0;

    /// Is called in each frame of a fight.
    void Tick();
    void Die();
    /// Puts the ship back, as good as new.
    void Reset();

    void OnStart() override;

private:
    void Sink();
    void SinkAsBoss();

    bool mIsAwaited = true; // hidden until the first round begins
};
