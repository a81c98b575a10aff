#pragma once

#include "client/world/battle/BattleHero.h"

/// One of the player's ships: it attacks for as long as the battle lasts.
class BattlePlayerHero : public BattleHero
{
public:
    /// For scripts.
    bool battleEnd = false;

    /// Is called in each frame of a fight.
    void Tick();
};
