/*
 * Times and plays a ship's attacks. TryAttack gathers the frame times and calls PlayAttack when
 * the wait is over; that starts the clip, the missile and the delayed effect side by side. Act and
 * Fire are routines that go on over later frames, and mActions tells Act whether its clip is still
 * the latest.
 */
#include "client/world/battle/BattleHero.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description =
    Describe<BattleHero, Component>("BattleHero")
        .Members<&BattleHero::attackSpeed, &BattleHero::attackEffect, &BattleHero::attackDelayTime,
                 &BattleHero::missile, &BattleHero::animation, &BattleHero::isDead, &BattleHero::defaultActionName,
                 &BattleHero::attackTime, &BattleHero::PlayAttack, &BattleHero::PlayAction, &BattleHero::IsAttacking,
                 &BattleHero::SetModelVisible>();

static const std::string ATTACK = "Attack";

void BattleHero::OnCreate()
{
    if (!animation) animation = Owner().GetBelow<Animation>();
    if (animation) animation->PlaysAtStart = false; // the first clip may be the attack
}

void BattleHero::OnStart() { Props::Check(*this, animation.Get(), {defaultActionName, ATTACK}); }

void BattleHero::Sail()
{
    if (animation && !animation->Play(defaultActionName))
        animation->Stop(""); // an attack that plays on would look like another one
}

bool BattleHero::IsAttacking() const
{
    // Without an animation this is false, and attackSpeed alone sets the pace.
    const auto seen = animation ? animation->Current() : nullptr;
    return seen && seen->Name != defaultActionName;
}

bool BattleHero::TryAttack()
{
    attackTime += Time::Delta();
    if (attackTime < attackSpeed) return false;
    // What is over is dropped: with attackSpeed 0.3 and frames of 0.25 s it attacks at 0.5, and
    // the extra 0.2 doesn't shorten the next wait.
    attackTime = 0;
    PlayAttack();
    return true;
}

void BattleHero::PlayAttack()
{
    if (!IsActive()) return;
    PlayAction(ATTACK, nullptr);
    if (missile) missile->Play();
    if (attackEffect) Start(Fire());
}

void BattleHero::PlayAction(const std::string &aActionName, const Delegate<void()> &aCallback)
{
    Start(Act(aActionName, aCallback));
}

// Takes its arguments by value, since the routine may outlive the caller's own.
Routine BattleHero::Act(std::string aClip, Delegate<void()> aCallback)
{
    const int32_t number = ++mActions;
    const bool plays = animation && animation->Play(aClip);
    // A clip that can't play takes no time, but its callback still comes.
    co_await Seconds(plays ? double(Props::LengthOf(animation.Get(), aClip)) : 0);
    // If a second action begins while the first waits, mActions is 2 and the first, with number 1,
    // leaves the animation alone.
    if (plays && !isDead && number == mActions) Sail(); // unless another one has begun meanwhile
    if (!aCallback.IsGone()) aCallback();
}

Routine BattleHero::Fire()
{
    co_await Seconds(double(attackDelayTime));
    Props::Play(attackEffect.Get());
}
