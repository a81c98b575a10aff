#pragma once

#include "client/world/battle/BattleEnemyHero.h"
#include "client/world/battle/BattlePlayerHero.h"

/// Lets a staged battle run by itself, round after round, for the ships on its object and below.
///
/// An `EventManager` tells how far a round has come: EnemyFleetStartMove, MoveCameraUp, BattleStart, ReadyToBossDie,
/// ReadyToEndBattle, BattleEnd.
class BattleManager : public BattlePart
{
public:
    /// The scene's manager, or none.
    static BattleManager *Instance() { return sInstance.Get(); }

    /// Seconds until the enemy's fleet sets out.
    float startDelayTime = 5;
    /// Whether the ships are fighting.
    bool readyToBattle = false;
    /// Whether only the boss is left to sink.
    bool readySendBossDie = false;
    std::vector<Engine::Ref<BattlePlayerHero>> playerHeroList;
    std::vector<Engine::Ref<BattleEnemyHero>> enemyHeroList;
    int32_t dieEnemyCount = 0;

    /// The next round begins after the delay, in place of one that was to begin already.
    void StartPlay();
    void ResetBattle();
    void OnBattleStart() { readyToBattle = true; }
    void OnEnemyDie() { ++dieEnemyCount; }
    /// Whether none of the player's ships is attacking.
    bool CheckPlayerHeroActionFinish() const;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void SendFleet();
    bool IsWon() const;
    void EndRound();

    static inline Engine::Ref<BattleManager> sInstance;

    int64_t mDelay = 0;
    bool mIsOver = false; // the round is over
};
