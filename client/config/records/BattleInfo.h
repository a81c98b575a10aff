/*
 * Declares the records for a battle and for a simulated battle, as plain values without logic.
 * Waves of monsters aren't a list but three sets of fields with the endings 1, 2 and 3, so code
 * that goes through the waves has to name each set. Numbers start at 0, texts and lists empty.
 */
#pragma once

#include "engine/core/ManyFields.h"

namespace Quillmark::Game::Config
{
/// One battle: where it is fought, who may take part, what it costs and earns, and up to three waves of monsters.
struct BattleInfo : Engine::ManyFields
{
    int32_t Id = 0, NameID = 0, DescribeID = 0, BattleLv = 0;
    std::string NameImage;
    std::vector<std::string> BattleSceneName;
    std::vector<std::vector<int32_t>> OverScreenArrowPosition;
    std::vector<std::string> BattleMusic, BattleAmbientSounds;
    int32_t ChallengeType = 0, ChallengeNum = 0;
    std::vector<int32_t> AIID;
    // The fields that begin with "Is" are whole numbers rather than bools, apart from
    // IsShowBulletComments, which is a list.
    int32_t IsUseSpecialBossShow = 0;
    std::vector<std::vector<int32_t>> AIHero;
    std::vector<int32_t> MustUpHeroId;
    int32_t FightType = 0, IsStoryBattle = 0, EmbattleRule = 0;
    std::vector<int32_t> BattleUiSpecialShow, EnergyCost;
    int32_t HeroesExp = 0, LeadExp = 0, Coin = 0;
    std::vector<int32_t> DropID, FirstReward;
    std::vector<std::vector<int32_t>> RewardPreview;
    int32_t IsShowBattleResult = 0;
    std::vector<int32_t> SweepExtraReward, TimeLimit;
    int32_t ScreenNum = 0;
    // The first wave begins here. Nothing ties the lengths of its lists together, so one index may
    // be used across them only after each size is checked.
    std::vector<int32_t> MonsterID1;
    std::vector<std::vector<int32_t>> MonsterAttr1;
    std::vector<int32_t> MonsterEvoLveLv1, MonsterSkillLv1, MonsterSoldierNUM1, MonsterShaderType1, MonsterSize1, Boss1,
        InitialRage1, MonsterID2;
    std::vector<std::vector<int32_t>> MonsterAttr2;
    std::vector<int32_t> MonsterEvoLveLv2, MonsterSkillLv2, MonsterSoldierNUM2, MonsterShaderType2, MonsterSize2, Boss2,
        InitialRage2, MonsterID3;
    std::vector<std::vector<int32_t>> MonsterAttr3;
    std::vector<int32_t> MonsterEvoLveLv3, MonsterSkillLv3, MonsterSoldierNUM3, MonsterShaderType3, MonsterSize3, Boss3,
        InitialRage3, ViewId;
    std::vector<std::vector<int32_t>> BossHpView;
    std::vector<int32_t> ViewBoss;
    std::vector<std::vector<int32_t>> BoxDropRule;
    std::vector<std::string> AIEffect;
    std::vector<std::vector<int32_t>> AIEnemy, AIBossEnemy, NoDropHero, AISkill;
    int32_t AIHighModel = 0, StrongholdUiSpecialShow = 0, IsHideSelfHead = 0, IsSkipBattle = 0;
    // Being a list, this can't be tested like the numbers above: its elements have to be read.
    std::vector<int32_t> IsShowBulletComments, BulletCommentsId;
    std::vector<std::string> TimelineSceneName;
    int32_t IsDamageStatistics = 0;
};

/// A battle that is only simulated.
struct SimulationConfig
{
    int32_t Id = 0;
    std::vector<std::string> BattleScene, BattleSceneName;
    // BattleMusic holds numbers here but texts in BattleInfo, so code for one record doesn't fit
    // the other; the texts of this one are in BattleMusicName.
    std::vector<int32_t> HeroId, BattleMusic;
    std::vector<std::string> BattleMusicName;
};
}
