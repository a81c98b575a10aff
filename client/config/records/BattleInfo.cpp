/*
 * Describes two records to the engine, BattleInfo for a battle and SimulationConfig for a
 * simulated one. Both descriptions are constants built at start-up, independent of each other, and
 * each gives its type a full name, its fields and a constructor without arguments. There is no
 * other code here: what the fields mean is up to those who read them.
 */
#include "client/config/records/BattleInfo.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Config
{
// The fields of a wave are told apart by their last digit, 1 to 3, and each wave has the same
// nine, from MonsterID to InitialRage. A fourth wave would thus take nine more fields in the
// struct and nine more entries here. A slip such as MonsterSize2 in place of MonsterSize3 would
// still compile, as both have the same type, so the digits need a careful look after an edit.
static const auto battle =
    Engine::Describe<BattleInfo>("Quillmark.Game.Config.BattleInfo")
        .Members<
            &BattleInfo::Id, &BattleInfo::NameID, &BattleInfo::DescribeID, &BattleInfo::BattleLv,
            &BattleInfo::NameImage, &BattleInfo::BattleSceneName, &BattleInfo::OverScreenArrowPosition,
            &BattleInfo::BattleMusic, &BattleInfo::BattleAmbientSounds, &BattleInfo::ChallengeType,
            &BattleInfo::ChallengeNum, &BattleInfo::AIID, &BattleInfo::IsUseSpecialBossShow, &BattleInfo::AIHero,
            &BattleInfo::MustUpHeroId, &BattleInfo::FightType, &BattleInfo::IsStoryBattle, &BattleInfo::EmbattleRule,
            &BattleInfo::BattleUiSpecialShow, &BattleInfo::EnergyCost, &BattleInfo::HeroesExp, &BattleInfo::LeadExp,
            &BattleInfo::Coin, &BattleInfo::DropID, &BattleInfo::FirstReward, &BattleInfo::RewardPreview,
            &BattleInfo::IsShowBattleResult, &BattleInfo::SweepExtraReward, &BattleInfo::TimeLimit,
            &BattleInfo::ScreenNum, &BattleInfo::MonsterID1, &BattleInfo::MonsterAttr1, &BattleInfo::MonsterEvoLveLv1,
            &BattleInfo::MonsterSkillLv1, &BattleInfo::MonsterSoldierNUM1, &BattleInfo::MonsterShaderType1,
            &BattleInfo::MonsterSize1, &BattleInfo::Boss1, &BattleInfo::InitialRage1, &BattleInfo::MonsterID2,
            &BattleInfo::MonsterAttr2, &BattleInfo::MonsterEvoLveLv2, &BattleInfo::MonsterSkillLv2,
            &BattleInfo::MonsterSoldierNUM2, &BattleInfo::MonsterShaderType2, &BattleInfo::MonsterSize2,
            &BattleInfo::Boss2, &BattleInfo::InitialRage2, &BattleInfo::MonsterID3, &BattleInfo::MonsterAttr3,
            &BattleInfo::MonsterEvoLveLv3, &BattleInfo::MonsterSkillLv3, &BattleInfo::MonsterSoldierNUM3,
            &BattleInfo::MonsterShaderType3, &BattleInfo::MonsterSize3, &BattleInfo::Boss3, &BattleInfo::InitialRage3,
            &BattleInfo::ViewId, &BattleInfo::BossHpView, &BattleInfo::ViewBoss, &BattleInfo::BoxDropRule,
            &BattleInfo::AIEffect, &BattleInfo::AIEnemy, &BattleInfo::AIBossEnemy, &BattleInfo::NoDropHero,
            &BattleInfo::AISkill, &BattleInfo::AIHighModel, &BattleInfo::StrongholdUiSpecialShow,
            &BattleInfo::IsHideSelfHead, &BattleInfo::IsSkipBattle, &BattleInfo::IsShowBulletComments,
            &BattleInfo::BulletCommentsId, &BattleInfo::TimelineSceneName, &BattleInfo::IsDamageStatistics>()
        .Constructor();
// SimulationConfig shares field names with BattleInfo, but the pointers must name its own:
// BattleMusic, for one, has another type there.
static const auto simulation =
    Engine::Describe<SimulationConfig>("Quillmark.Game.Config.SimulationConfig")
        .Members<&SimulationConfig::Id, &SimulationConfig::BattleScene, &SimulationConfig::BattleSceneName,
                 &SimulationConfig::HeroId, &SimulationConfig::BattleMusic, &SimulationConfig::BattleMusicName>()
        .Constructor();
}
