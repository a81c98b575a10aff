/*
 * Holds two wide records of the meta tables as plain data, with zeros and empty lists until
 * something fills them. Each type also carries a static Path, which belongs to the type and not to
 * a record; templates such as JsonDao and ToText read it as M::Path. Several fields share a name
 * with those of Quillmark::Game::Config but not their type, so values can't be copied across by
 * name without a look at both.
 */
#pragma once

#include "engine/core/ManyFields.h"

namespace Quillmark::Meta::Model
{
/// A hero as the meta tables have it: another record than `Quillmark::Game::Config::Hero`.
struct Hero : Engine::ManyFields
{
    // ToText decides by the beginning of this text whether it writes the fields out. With
    // "Hero.json" it writes only the name of the type.
    static constexpr std::string_view Path = "Hero.json";

    int32_t Id = 0;
    std::string FieldName;
    int32_t ModelId = 0, PieceId = 0, ShowItemId = 0;
    std::string Name, HeroTitleName;
    int32_t HeroPositionId = 0, HeroPosition2Id = 0;
    // HeroDescribeId is a string here, while the game's own Hero has a number under that name.
    std::string HeroDescribeId, HeroDescribe2Id, HeroDescribe3Id, GetTalk, SkeletonSkeleton, AnimateResourcePath,
        AnimateResourceHighPath;
    std::vector<int32_t> AnimateResourcePos, AnimateResourceRot, AnimateResourceScale;
    int32_t AnimateCameraZ = 0;
    std::vector<int32_t> SkillID;
    std::vector<std::vector<int32_t>> SkillIDList, SkillIDListNew;
    std::vector<int32_t> SkillTypeIcon;
    // SkillDesc is made of numbers, in spite of its name, and is nested like the two lists that
    // follow it.
    std::vector<std::vector<int32_t>> SkillDesc, SkillUnlocklevel, SkillUnlocklevelNew;
    std::vector<int32_t> SkillUnlockProgress;
    std::vector<std::vector<int32_t>> ChainSkillList;
    int32_t AttributeID = 0, PosWeight = 0, PosType = 0, BodySize = 0, IgnoreCollision = 0, IsFemaleLead = 0,
            IsHero = 0;
    std::vector<int32_t> UnionProfitID;
    // NationText is a number, whereas ProfessionText below is a string.
    int32_t RelationSkill = 0, Icon = 0, IconEX = 0, IconRound = 0, IconOblong = 0, IconOblongEX = 0, Quality = 0,
            Force = 0, Nation = 0, NationIcon = 0, NationText = 0, ProfessionIcon = 0;
    std::string ProfessionText;
    // HeroStar is one number here and a list in the game's Hero. StarUpID below is a flat list
    // here and a list of lists there.
    int32_t ShipType = 0, TargetPriority = 0, HeroStar = 0;
    std::vector<int32_t> StarUpID;
    int32_t DeadBodyDisappearRule = 0, ExclusiveEquipmentId = 0, CombineNotice = 0;
    std::vector<int32_t> TalkId;
    std::vector<std::string> Sound;
    // Three separate lists: nothing in the type keeps their lengths equal, so check each one
    // before using an index from another.
    std::vector<int32_t> PackIds, PackWeights, PackCounts;
    int32_t TransformID = 0;
    std::vector<std::vector<int32_t>> TransformCost;
    int32_t ManualSortId = 0;
    std::string SkeletonMask, BattleSkeleton;
    std::vector<int32_t> EquipmentType, EquipmentBlockIcon;
    std::string SpellName, BankName;
    std::vector<int32_t> ClickIdArray;
    std::vector<std::string> SPClickArray;
    std::vector<std::vector<int32_t>> SPVoiceList, SPVoiceWeight;
    std::string SkeletonClickPath;
    std::vector<std::string> SkeletonBgPath, BgAnimName, BgSpAnimName, SkeletonFgPath, FgAnimName, FgSpAnimName;
    std::vector<int32_t> HeroResourcePos, BattleResultPos, HeroResourceScale, BgResourcePos, BgResourceScale,
        FgResourcePos, FgResourceScale;
    int32_t Rare = 0, SkillSkeletonAnim = 0;
    std::vector<int32_t> BattleResourceScalePos;
    std::string HideSkeletonPath;
    std::vector<int32_t> HideSkeletonPos, HideBattleSkeletonPos;
};

// Unlike the HeroAttribute of Quillmark::Game::Config, this one has an Id and a nested Attribute
// list beside the single numbers.
struct HeroAttribute : Engine::ManyFields
{
    static constexpr std::string_view Path = "HeroAttribute.json";

    int32_t Id = 0;
    std::vector<std::vector<int32_t>> Attribute;
    int32_t BaseCommand = 0, BaseStrength = 0, BaseIntelligence = 0, BasePolity = 0, BaseFashion = 0, BaseCritical = 0,
            BasePhysicalHit = 0, BaseMagicHit = 0, BaseDodge = 0, Exemption = 0, BaseBlock = 0, BaseToughness = 0,
            BaseCriticalMultiple = 0, BaseSpeed = 0, BaseHp = 0, BasePhysicalAttack = 0, BasePhysicalDefend = 0,
            BaseMagicAttack = 0, BaseMagicDefend = 0, PhysicalAttackTalent = 0, PhysicalDefendTalent = 0,
            MagicAttackTalent = 0, MagicDefendTalent = 0, MarchSpeed = 0, PVPMarchSpeed = 0, InvestigationValue = 0,
            CityAttackValue = 0, MarchSpeedExtra = 0, ProAttTalent = 0, ProDefTalent = 0, UniversalHitProb = 0,
            UniversalDodgeProb = 0, UniversalBlockProb = 0, PVPPercentAdd = 0, PVPPercentSub = 0, PVEPercentAdd = 0,
            PVEPercentSub = 0, GrowHp = 0, GrowPhysicalAttack = 0, GrowPhysicalDefend = 0, GrowMagicAttack = 0,
            GrowMagicDefend = 0;
};
}
