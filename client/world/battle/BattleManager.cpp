/*
 * Runs the rounds as a loop of delay, fight and end. StartPlay waits, SendFleet announces the
 * fleet and resets the ships, and BattleStart sets readyToBattle, so that OnUpdate ticks both
 * sides until the enemies are dead. An update later ReadyToBossDie goes out; ReadyToEndBattle then
 * leads to EndRound, which calls StartPlay again.
 */
#include "client/world/battle/BattleManager.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Event = EventManager::EventType;

static const auto description =
    Describe<BattleManager, Component>("BattleManager")
        .Members<&BattleManager::startDelayTime, &BattleManager::readyToBattle, &BattleManager::readySendBossDie,
                 &BattleManager::playerHeroList, &BattleManager::enemyHeroList, &BattleManager::dieEnemyCount,
                 &BattleManager::StartPlay, &BattleManager::ResetBattle, &BattleManager::OnBattleStart,
                 &BattleManager::OnEnemyDie, &BattleManager::CheckPlayerHeroActionFinish>()
        .Property<&BattleManager::Instance>();

void BattleManager::OnCreate()
{
    sInstance = this;
    if (playerHeroList.empty() && enemyHeroList.empty()) return;
    // A copy of a battle that goes on begins with its first round.
    readyToBattle = readySendBossDie = false;
    dieEnemyCount = 0;
}

void BattleManager::OnStart()
{
    if (!Events()) Console::Warn(ToText() + " needs an EventManager");
    playerHeroList.clear(); // a copied battle has the lists of its original
    enemyHeroList.clear();
    for (BattlePlayerHero *hero : Owner().GetAllBelow<BattlePlayerHero>(true)) playerHeroList.emplace_back(hero);
    for (BattleEnemyHero *hero : Owner().GetAllBelow<BattleEnemyHero>(true)) enemyHeroList.emplace_back(hero);
    if (enemyHeroList.empty()) Console::Warn(ToText() + " has no BattleEnemyHero below, so its battle won't end");
    Listen(Event::BattleStart, Bind(this, &BattleManager::OnBattleStart));
    Listen(Event::ReadyToEndBattle, Bind(this, &BattleManager::EndRound));
    StartPlay();
}

void BattleManager::StartPlay()
{
    // Drops a delay that still runs, so two calls send one fleet: called at 0 and at 3 s with a
    // delay of 5, it sets out at 8.
    Stop(mDelay);
    mDelay = CallLater(Bind(this, &BattleManager::SendFleet), double(startDelayTime));
}

void BattleManager::SendFleet()
{
    // BattleStart has to come after this method is done, as ResetBattle clears readyToBattle
    // again.
    Raise(Event::EnemyFleetStartMove);
    ResetBattle();
}

void BattleManager::ResetBattle()
{
    readyToBattle = readySendBossDie = mIsOver = false;
    dieEnemyCount = 0;
    for (size_t i = 0; i < enemyHeroList.size(); ++i)
        if (enemyHeroList[i]) enemyHeroList[i]->Reset();
}

void BattleManager::OnUpdate()
{
    // By number: whoever watches a ship may change the lists.
    if (readyToBattle)
    {
        for (size_t i = 0; i < playerHeroList.size(); ++i)
            if (playerHeroList[i]) playerHeroList[i]->Tick();
        for (size_t i = 0; i < enemyHeroList.size(); ++i)
            if (enemyHeroList[i]) enemyHeroList[i]->Tick();
        // Asked after both sides had their turn, so the player's ships still act in the frame in
        // which the last enemy dies.
        if (!IsWon()) return;
        readyToBattle = false;
        readySendBossDie = true;
    }
    else if (std::exchange(readySendBossDie, false))
    {
        // Listeners run within this call, so a boss that sinks now has already set mIsOver through
        // EndRound when the next line asks for it.
        Raise(Event::ReadyToBossDie);
        if (!mIsOver) Raise(Event::ReadyToEndBattle); // no boss has ended the round
    }
}

bool BattleManager::IsWon() const
{
    // Goes by the ships themselves and not by dieEnemyCount; one that no longer exists counts as
    // dead.
    const auto isGone = [](const auto &aEnemy) { return !aEnemy || aEnemy->isDead; };
    // all_of is true for an empty list, so without the first check a battle without enemies would
    // be won at once.
    return !enemyHeroList.empty() && std::ranges::all_of(enemyHeroList, isGone);
}

void BattleManager::EndRound()
{
    if (std::exchange(mIsOver, true)) return; // another boss has ended the round
    // Also stops the fight if ReadyToEndBattle is raised in the midst of it. mIsOver stays set
    // until ResetBattle.
    readyToBattle = readySendBossDie = false;
    StartPlay();
    Raise(Event::BattleEnd);
}

bool BattleManager::CheckPlayerHeroActionFinish() const
{
    return std::ranges::none_of(playerHeroList, [](const auto &aHero) { return aHero && aHero->IsAttacking(); });
}
