/*
 * Takes an enemy's ship through a round: attacks up to its count, then death. Tick calls Die,
 * which tells the battle and sinks a common ship at once; a boss is only marked dead there and
 * sinks when ReadyToBossDie is raised. Reset undoes this for the next round.
 */
#include "client/world/battle/BattleEnemyHero.h"

#include "client/world/battle/BattleManager.h"
#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description =
    Describe<BattleEnemyHero, BattleHero>("BattleEnemyHero")
        .Members<&BattleEnemyHero::attackCountToDie, &BattleEnemyHero::isBoss, &BattleEnemyHero::dieEffect,
                 &BattleEnemyHero::attackCount, &BattleEnemyHero::waitTime, &BattleEnemyHero::Tick,
                 &BattleEnemyHero::Die, &BattleEnemyHero::Reset>();

void BattleEnemyHero::OnStart()
{
    BattleHero::OnStart();
    if (isBoss) Listen(EventManager::EventType::ReadyToBossDie, Bind(this, &BattleEnemyHero::SinkAsBoss));
    if (mIsAwaited) SetModelVisible(false);
}

void BattleEnemyHero::Tick()
{
    constexpr float FIRST_WAIT = 1;
    if (isDead) return;
    // Reset leaves waitTime alone, so later rounds begin without this second.
    if (waitTime < FIRST_WAIT)
    {
        waitTime += Time::Delta();
        return;
    }
    if (IsAttacking()) return;
    // With attackCountToDie at 3, the third attack still plays to its end, and death comes in the
    // next Tick after it.
    if (attackCount >= attackCountToDie) Die();
    else if (TryAttack()) ++attackCount;
}

void BattleEnemyHero::Die()
{
    if (isDead) return;
    // Set before the battle is told, so a second call can't count the ship twice.
    isDead = true;
    auto *battle = Owner().GetAbove<BattleManager>();
    if (!battle) battle = BattleManager::Instance();
    if (battle) battle->OnEnemyDie();
    if (!isBoss) Sink();
}

void BattleEnemyHero::Sink()
{
    SetModelVisible(false);
    Props::Play(dieEffect.Get());
}

void BattleEnemyHero::SinkAsBoss()
{
    SetModelVisible(false);
    Raise(EventManager::EventType::ReadyToEndBattle);
    Props::Play(dieEffect.Get());
}

void BattleEnemyHero::Reset()
{
    attackCount = 0;
    isDead = mIsAwaited = false;
    SetModelVisible(true);
}
