/*
 * Declares one record of plain values that battles are tuned by, without any logic of its own.
 * Numbers start at 0 and texts and lists empty, so a field that was never filled looks the same as
 * one set to 0 or to nothing. Nothing here checks ranges or lengths; that is left to whoever reads
 * the fields.
 */
#pragma once

#include "engine/core/ManyFields.h"

namespace Quillmark::Game::Config
{
/// What all battles go by: damage, rage, the camera, what is dropped and which speeds there are.
struct BattleConfig : Engine::ManyFields
{
    // The initial zeros matter: without them, a record made by plain default initialization would
    // hold indeterminate numbers.
    int32_t Id = 0, DamagePercentAddCoef = 0, DamagePercentSubCoef = 0, ForceAtkCoef = 0, ForceDefCoef = 0,
            IntelligenceAtkCoef = 0, IntelligenceDefCoef = 0, PhysicsAtkCoef = 0, PhysicsDefCoef = 0, MagicAtkCoef = 0,
            MagicDefCoef = 0, IntelligenceCureCoef = 0, DamageFloatCoef = 0, CureFloatCoef = 0, FloorDamageCoef = 0,
            BlockDamageCoef = 0, IntelligenceCureCoefLimit = 0, DefaultDownAcceleration = 0, DefaultColNum = 0,
            DefaultRadius = 0, MaxRage = 0, RageSkillThreshold = 0;
    // A list may be empty, so its size has to be checked before an element is read.
    std::vector<int32_t> HpToRage;
    int32_t KillToRage = 0, DefaultEnterAI = 0, PenetrateMaxDistance = 0, DefaultSkillScale = 0, BloodHideTime = 0;
    // The one single number here that can hold a fraction; the int32_t fields around it can't.
    float BloodAnimTime = 0;
    int32_t BloodCellValue = 0;
    std::vector<int32_t> SlgTroopHurtShow, DefaultSlgTroopSquare;
    int32_t DeathRate = 0, WoundedConversionRate = 0, ZoomRole = 0, ZoomOther = 0, CameraMoveSpeed = 0;
    std::string CameraMoveDistance;
    int32_t CutSceneSpeed = 0;
    // Rows may differ in length: with {{1, 2}, {3}}, row 1 has no element 1, so the bounds are
    // checked row by row.
    std::vector<std::vector<int32_t>> NotDisplaysegmentCount, RageSkillCamera;
    std::vector<int32_t> RageSkillCameraSpeedTime;
    int32_t CameraMoveCriticalDistance = 0;
    std::vector<int32_t> DestructiveValue;
    // Rows of fractions, unlike the other nested lists here, which hold whole numbers.
    std::vector<std::vector<float>> CameraStretchingParameter;
    std::string CameraStretchingFormulae;
    std::vector<std::vector<int32_t>> TroopLv;
    int32_t SceneObjiectDestroyCoinLimit = 0;
    std::vector<int32_t> SlgBattleAttrCoef;
    int32_t AtkBattleForceCoef = 0, DefBattleForceCoef = 0, HpBattleForceCoef = 0, CriticalBattleForceCoef = 0,
            CriticalMultipleBattleForceCoef = 0, HitBattleForceCoef = 0, BlockBattleForceCoef = 0,
            DamageBattleForceCoef = 0, DimensionBattleForceCoef = 0, TalBattleForceCoefent = 0, RageSkillPauseTime = 0,
            MaxUnparalleledSkillRage = 0, UnparalleledSkillThreshold = 0, SLGMaxDrawNum = 0, SLGDrawDecideTime = 0,
            SLGDrawContinuedTime = 0, BatleFloatingNumInterval = 0;
    std::vector<int32_t> MatchingShapeshfit;
    std::string FadeOutMeterial, FadeOutEffect, FadeOutEffectLight;
    std::vector<int32_t> CoinDropWeight, BossCoinDropWeight, CoinDropActionCoef, BoxDropActionCoef, BattleSeparateCoef,
        CoinDropNum, CoinBoxBackSpeed, TogetherRatio, WinActionTime;
    std::string CoinStrikeEffect;
    std::vector<std::string> CoinMusic;
    int32_t SuperSkillDamageOutTime = 0;
    std::vector<int32_t> BossShowEndTime, BattleSpeedUnlockCfg, CoinDropHeroNum;
    std::string BoxCollectEffect;
    std::vector<std::string> BoxMusic;
};
}
