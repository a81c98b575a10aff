/*
 * Describes the two large meta records to the engine during static initialization, each with its
 * members, a text method and a constructor. The text method is the ToText template of
 * MetaModels.h, which looks the description up again by type and hands it to the function that
 * writes the text. So the lists here are the source of what is known about a record at run time,
 * and a field that is added to a struct needs its entry here too.
 */
#include "client/config/records/MetaHero.h"

#include "client/config/records/MetaModels.h"
#include "engine/core/Describe.h"

namespace Quillmark::Meta::Model
{
// Path is a static member, so its entry is a pointer to one shared object and not to a place
// inside each record; ToText passes over it for that reason. The Path of this type is "Hero.json",
// which doesn't begin with "ConfigJson/", so __tostring gives only "DictHero:", whatever the
// fields hold. Pairs such as SkillIDList and SkillIDListNew are separate fields, and both must
// stay listed.
static const auto hero =
    Engine::Describe<Hero>("Quillmark.Meta.Model.Hero")
        .Members<
            &Hero::Path, &Hero::Id, &Hero::FieldName, &Hero::ModelId, &Hero::PieceId, &Hero::ShowItemId, &Hero::Name,
            &Hero::HeroTitleName, &Hero::HeroPositionId, &Hero::HeroPosition2Id, &Hero::HeroDescribeId,
            &Hero::HeroDescribe2Id, &Hero::HeroDescribe3Id, &Hero::GetTalk, &Hero::SkeletonSkeleton,
            &Hero::AnimateResourcePath, &Hero::AnimateResourceHighPath, &Hero::AnimateResourcePos,
            &Hero::AnimateResourceRot, &Hero::AnimateResourceScale, &Hero::AnimateCameraZ, &Hero::SkillID,
            &Hero::SkillIDList, &Hero::SkillIDListNew, &Hero::SkillTypeIcon, &Hero::SkillDesc, &Hero::SkillUnlocklevel,
            &Hero::SkillUnlocklevelNew, &Hero::SkillUnlockProgress, &Hero::ChainSkillList, &Hero::AttributeID,
            &Hero::PosWeight, &Hero::PosType, &Hero::BodySize, &Hero::IgnoreCollision, &Hero::IsFemaleLead,
            &Hero::IsHero, &Hero::UnionProfitID, &Hero::RelationSkill, &Hero::Icon, &Hero::IconEX, &Hero::IconRound,
            &Hero::IconOblong, &Hero::IconOblongEX, &Hero::Quality, &Hero::Force, &Hero::Nation, &Hero::NationIcon,
            &Hero::NationText, &Hero::ProfessionIcon, &Hero::ProfessionText, &Hero::ShipType, &Hero::TargetPriority,
            &Hero::HeroStar, &Hero::StarUpID, &Hero::DeadBodyDisappearRule, &Hero::ExclusiveEquipmentId,
            &Hero::CombineNotice, &Hero::TalkId, &Hero::Sound, &Hero::PackIds, &Hero::PackWeights, &Hero::PackCounts,
            &Hero::TransformID, &Hero::TransformCost, &Hero::ManualSortId, &Hero::SkeletonMask, &Hero::BattleSkeleton,
            &Hero::EquipmentType, &Hero::EquipmentBlockIcon, &Hero::SpellName, &Hero::BankName, &Hero::ClickIdArray,
            &Hero::SPClickArray, &Hero::SPVoiceList, &Hero::SPVoiceWeight, &Hero::SkeletonClickPath,
            &Hero::SkeletonBgPath, &Hero::BgAnimName, &Hero::BgSpAnimName, &Hero::SkeletonFgPath, &Hero::FgAnimName,
            &Hero::FgSpAnimName, &Hero::HeroResourcePos, &Hero::BattleResultPos, &Hero::HeroResourceScale,
            &Hero::BgResourcePos, &Hero::BgResourceScale, &Hero::FgResourcePos, &Hero::FgResourceScale, &Hero::Rare,
            &Hero::SkillSkeletonAnim, &Hero::BattleResourceScalePos, &Hero::HideSkeletonPath, &Hero::HideSkeletonPos,
            &Hero::HideBattleSkeletonPos>()
        .Method<&ToText<Hero>>("__tostring")
        .Constructor();
// As with Hero, the Path lacks the "ConfigJson/" beginning: a record with Id 12 and BaseHp 300
// still reads "DictHeroAttribute:" and nothing more. The order is that of the struct, where the
// Grow fields come last, and not that of the record of the same name in Quillmark::Game::Config,
// which mixes them with the Base fields.
static const auto attribute =
    Engine::Describe<HeroAttribute>("Quillmark.Meta.Model.HeroAttribute")
        .Members<&HeroAttribute::Path, &HeroAttribute::Id, &HeroAttribute::Attribute, &HeroAttribute::BaseCommand,
                 &HeroAttribute::BaseStrength, &HeroAttribute::BaseIntelligence, &HeroAttribute::BasePolity,
                 &HeroAttribute::BaseFashion, &HeroAttribute::BaseCritical, &HeroAttribute::BasePhysicalHit,
                 &HeroAttribute::BaseMagicHit, &HeroAttribute::BaseDodge, &HeroAttribute::Exemption,
                 &HeroAttribute::BaseBlock, &HeroAttribute::BaseToughness, &HeroAttribute::BaseCriticalMultiple,
                 &HeroAttribute::BaseSpeed, &HeroAttribute::BaseHp, &HeroAttribute::BasePhysicalAttack,
                 &HeroAttribute::BasePhysicalDefend, &HeroAttribute::BaseMagicAttack, &HeroAttribute::BaseMagicDefend,
                 &HeroAttribute::PhysicalAttackTalent, &HeroAttribute::PhysicalDefendTalent,
                 &HeroAttribute::MagicAttackTalent, &HeroAttribute::MagicDefendTalent, &HeroAttribute::MarchSpeed,
                 &HeroAttribute::PVPMarchSpeed, &HeroAttribute::InvestigationValue, &HeroAttribute::CityAttackValue,
                 &HeroAttribute::MarchSpeedExtra, &HeroAttribute::ProAttTalent, &HeroAttribute::ProDefTalent,
                 &HeroAttribute::UniversalHitProb, &HeroAttribute::UniversalDodgeProb,
                 &HeroAttribute::UniversalBlockProb, &HeroAttribute::PVPPercentAdd, &HeroAttribute::PVPPercentSub,
                 &HeroAttribute::PVEPercentAdd, &HeroAttribute::PVEPercentSub, &HeroAttribute::GrowHp,
                 &HeroAttribute::GrowPhysicalAttack, &HeroAttribute::GrowPhysicalDefend,
                 &HeroAttribute::GrowMagicAttack, &HeroAttribute::GrowMagicDefend>()
        .Method<&ToText<HeroAttribute>>("__tostring")
        .Constructor();
}
