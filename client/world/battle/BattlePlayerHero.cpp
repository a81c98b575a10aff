/*
 * Lets a player's ship attack whenever no other clip plays, so the wait for its next attack counts
 * only between clips.
 */
#include "client/world/battle/BattlePlayerHero.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<BattlePlayerHero, BattleHero>("BattlePlayerHero")
                                    .Members<&BattlePlayerHero::battleEnd, &BattlePlayerHero::Tick>();

void BattlePlayerHero::Tick()
{
    if (!IsAttacking()) TryAttack();
}
