/*
 * Describes the BattleConfig record to the engine, so that it can be made and its fields reached
 * by way of that description. The work is done by building one constant at start-up; no function
 * here has to be called. C++ leaves the order of such constants between source files open, so the
 * start-up code of another file can't count on this one being there. Nothing else in the program
 * refers to the constant by name, as it is static; were this linked from a static library, the
 * linker could leave it out unless told to keep the whole library.
 */
#include "client/config/records/BattleConfig.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Config
{
// The fields stand in the order in which the struct declares them, which makes the two lists easy
// to compare. They are given as member pointers: a field renamed or removed in the struct stops
// this from compiling, but one that is added compiles without being described, so it has to be
// entered here by hand. No texts are given for the names, so odd spellings such as
// BatleFloatingNumInterval and FadeOutMeterial must be the same in both places. Constructor takes
// no arguments, so a new record starts with the struct's own initial values.
static const auto description =
    Engine::Describe<BattleConfig>("Quillmark.Game.Config.BattleConfig")
        .Members<&BattleConfig::Id, &BattleConfig::DamagePercentAddCoef, &BattleConfig::DamagePercentSubCoef,
                 &BattleConfig::ForceAtkCoef, &BattleConfig::ForceDefCoef, &BattleConfig::IntelligenceAtkCoef,
                 &BattleConfig::IntelligenceDefCoef, &BattleConfig::PhysicsAtkCoef, &BattleConfig::PhysicsDefCoef,
                 &BattleConfig::MagicAtkCoef, &BattleConfig::MagicDefCoef, &BattleConfig::IntelligenceCureCoef,
                 &BattleConfig::DamageFloatCoef, &BattleConfig::CureFloatCoef, &BattleConfig::FloorDamageCoef,
                 &BattleConfig::BlockDamageCoef, &BattleConfig::IntelligenceCureCoefLimit,
                 &BattleConfig::DefaultDownAcceleration, &BattleConfig::DefaultColNum, &BattleConfig::DefaultRadius,
                 &BattleConfig::MaxRage, &BattleConfig::RageSkillThreshold, &BattleConfig::HpToRage,
                 &BattleConfig::KillToRage, &BattleConfig::DefaultEnterAI, &BattleConfig::PenetrateMaxDistance,
                 &BattleConfig::DefaultSkillScale, &BattleConfig::BloodHideTime, &BattleConfig::BloodAnimTime,
                 &BattleConfig::BloodCellValue, &BattleConfig::SlgTroopHurtShow, &BattleConfig::DefaultSlgTroopSquare,
                 &BattleConfig::DeathRate, &BattleConfig::WoundedConversionRate, &BattleConfig::ZoomRole,
                 &BattleConfig::ZoomOther, &BattleConfig::CameraMoveSpeed, &BattleConfig::CameraMoveDistance,
                 &BattleConfig::CutSceneSpeed, &BattleConfig::NotDisplaysegmentCount, &BattleConfig::RageSkillCamera,
                 &BattleConfig::RageSkillCameraSpeedTime, &BattleConfig::CameraMoveCriticalDistance,
                 &BattleConfig::DestructiveValue, &BattleConfig::CameraStretchingParameter,
                 &BattleConfig::CameraStretchingFormulae, &BattleConfig::TroopLv,
                 &BattleConfig::SceneObjiectDestroyCoinLimit, &BattleConfig::SlgBattleAttrCoef,
                 &BattleConfig::AtkBattleForceCoef, &BattleConfig::DefBattleForceCoef, &BattleConfig::HpBattleForceCoef,
                 &BattleConfig::CriticalBattleForceCoef, &BattleConfig::CriticalMultipleBattleForceCoef,
                 &BattleConfig::HitBattleForceCoef, &BattleConfig::BlockBattleForceCoef,
                 &BattleConfig::DamageBattleForceCoef, &BattleConfig::DimensionBattleForceCoef,
                 &BattleConfig::TalBattleForceCoefent, &BattleConfig::RageSkillPauseTime,
                 &BattleConfig::MaxUnparalleledSkillRage, &BattleConfig::UnparalleledSkillThreshold,
                 &BattleConfig::SLGMaxDrawNum, &BattleConfig::SLGDrawDecideTime, &BattleConfig::SLGDrawContinuedTime,
                 &BattleConfig::BatleFloatingNumInterval, &BattleConfig::MatchingShapeshfit,
                 &BattleConfig::FadeOutMeterial, &BattleConfig::FadeOutEffect, &BattleConfig::FadeOutEffectLight,
                 &BattleConfig::CoinDropWeight, &BattleConfig::BossCoinDropWeight, &BattleConfig::CoinDropActionCoef,
                 &BattleConfig::BoxDropActionCoef, &BattleConfig::BattleSeparateCoef, &BattleConfig::CoinDropNum,
                 &BattleConfig::CoinBoxBackSpeed, &BattleConfig::TogetherRatio, &BattleConfig::WinActionTime,
                 &BattleConfig::CoinStrikeEffect, &BattleConfig::CoinMusic, &BattleConfig::SuperSkillDamageOutTime,
                 &BattleConfig::BossShowEndTime, &BattleConfig::BattleSpeedUnlockCfg, &BattleConfig::CoinDropHeroNum,
                 &BattleConfig::BoxCollectEffect, &BattleConfig::BoxMusic>()
        .Constructor();
}
