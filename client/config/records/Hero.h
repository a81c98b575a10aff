/*
 * Holds plain records of hero data with no behaviour: numbers begin at 0 and texts and lists begin
 * empty, so a record that nobody has filled looks the same as one filled with zeros. The fields
 * are described to the engine one by one in the source file, and a change here has to be made
 * there as well.
 */
#pragma once

#include "engine/core/ManyFields.h"

namespace Quillmark::Game::Config
{
/// A hero: what it looks like, what it can do and whom it goes with.
struct Hero : Engine::ManyFields
{
    // HeroName and HeroDescribeId are numbers here, not texts. In the Hero of
    // Quillmark::Meta::Model, HeroDescribeId is a string.
    int32_t Id = 0, ModelId = 0, HeroFragmentID = 0, HeroName = 0, HeroPositionId = 0, HeroDescribeId = 0;
    std::string AnimateResourcePath, AnimateResourceHighPath, HeadshotResourcePath, SkeletonResourcePath,
        BagImageResourcePath, HeroLihuiResourcePath, HeroNameResourcePath;
    std::vector<int32_t> SkillID, SkillUnlockProgress;
    // The inner lists may differ in length, so check each one before indexing into it.
    std::vector<std::vector<int32_t>> AddtionalSkill, ChainSkillList;
    int32_t LevelUpID = 0, AttributeID = 0, TroopID = 0, TroopLv = 0, Formation = 0, PosWeight = 0, PosType = 0,
            BodySize = 0, IgnoreCollision = 0, IsLead = 0, IsFemaleLead = 0, IsHero = 0;
    std::vector<int32_t> UnionProfitID;
    int32_t Quality = 0, Aptitude = 0, Gender = 0, Nation = 0, ProfessionIcon = 0;
    std::vector<int32_t> Profession;
    int32_t TargetPriority = 0, PromoteID = 0;
    // HeroStar is a list here but a single number in the meta record of the same name.
    std::vector<int32_t> PromoteTalentId, PromoteAttributeId, HeroStar;
    std::vector<std::vector<int32_t>> StarUpID, StarUpAttr;
    int32_t AppointmentAptitude = 0, HeroBattleZoom = 0;
    std::string TeamHeroPaintingVoice, ManOfTheMatchVoice;
    int32_t DeadBodyDisappearRule = 0;
    std::vector<std::string> ViewBossTimeline;
    int32_t HeroSlotBattleEffectZoom = 0, ModelIdDefault = 0;
    std::vector<int32_t> FavoriteId, FavoriteDes, LikeType, HateType;
    int32_t FavoriteExpId = 0;
    std::string Live2DResourcePath;
};

/// How strong a hero begins, and how it grows.
struct HeroAttribute : Engine::ManyFields
{
    // All of these are whole numbers, so a fraction can't be kept in them. The record declares no
    // id of its own.
    int32_t BaseCommand = 0, BaseStrength = 0, BaseIntelligence = 0, BasePolity = 0, BaseFashion = 0, BaseCritical = 0,
            BasePhysicalHit = 0, BaseMagicHit = 0, BaseDodge = 0, Exemption = 0, BaseBlock = 0, BaseToughness = 0,
            BaseCriticalMultiple = 0, BaseHp = 0, GrowHp = 0, BasePhysicalAttack = 0, BaseMagicAttack = 0,
            GrowPhysicalAttack = 0, GrowMagicAttack = 0, BasePhysicalDefend = 0, GrowPhysicalDefend = 0,
            BaseMagicDefend = 0, GrowMagicDefend = 0, PhysicalAttackTalent = 0, PhysicalDefendTalent = 0,
            MagicAttackTalent = 0, MagicDefendTalent = 0;
};

/// What a promotion adds to a hero.
struct PromoteTalent
{
    // Name and Des are numbers too, as HeroName is above.
    int32_t Id = 0, Name = 0, Des = 0;
    std::vector<std::vector<int32_t>> Attribute;
    std::vector<int32_t> skillChange;
    std::vector<std::vector<int32_t>> AddtionalSkill;
};
}
