#pragma once

#include "client/world/battle/BattlePart.h"
#include "client/world/battle/Missile.h"

/// A ship of a staged battle. Its model has a clip "Attack", and one for all other times.
class BattleHero : public BattlePart
{
public:
    /// Seconds from one attack's end to the next attack.
    float attackSpeed = 0.3f;
    Engine::Ref<Engine::ParticleSystem> attackEffect;
    /// Seconds from an attack's beginning to its effect.
    float attackDelayTime = 1.5f;
    /// Flies with each attack; not every ship has one.
    Engine::Ref<Missile> missile;
    /// The ship's animation: its own or the first below, unless the template gives another.
    Engine::Ref<Engine::Animation> animation;
    bool isDead = false;
    /// The clip for all other times.
    std::string defaultActionName = "Sailing";
    /// Seconds that it has been waiting for the next attack.
    float attackTime = 0;

    void PlayAttack();
    /// Plays another clip once, and calls back after it.
    void PlayAction(const std::string &aActionName, const Engine::Delegate<void()> &aCallback);
    /// Whether it plays any clip but the default one.
    bool IsAttacking() const;
    void SetModelVisible(bool aVisible) { Owner().SetActive(aVisible); }

    void OnCreate() override;
    void OnEnable() override { Sail(); }
    void OnStart() override;

protected:
    /// Attacks if it is time for it.
    bool TryAttack();

private:
    void Sail();
    Engine::Routine Act(std::string aClip, Engine::Delegate<void()> aCallback);
    Engine::Routine Fire();

    int32_t mActions = 0;
};
