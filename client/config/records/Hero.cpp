/*
 * Tells the engine the names and fields of three record types by building one description for each
 * during static initialization. The constants are not read again here: building them is what
 * counts. Nothing here fills or checks a record. The fields go in as pointers to members, so a
 * field renamed only in its struct stops the build, and a new one has to be added to its list by
 * hand.
 */
#include "client/config/records/Hero.h"

#include "engine/core/Describe.h"

namespace Quillmark::Game::Config
{
// The full name carries the namespace, since Quillmark.Meta.Model has a Hero too. No field name is
// passed as a string, so it can only come from the identifier: respelling AddtionalSkill in the
// struct and here would compile, yet change the name under which the member is described.
static const auto hero =
    Engine::Describe<Hero>("Quillmark.Game.Config.Hero")
        .Members<&Hero::Id, &Hero::ModelId, &Hero::HeroFragmentID, &Hero::HeroName, &Hero::HeroPositionId,
                 &Hero::HeroDescribeId, &Hero::AnimateResourcePath, &Hero::AnimateResourceHighPath,
                 &Hero::HeadshotResourcePath, &Hero::SkeletonResourcePath, &Hero::BagImageResourcePath,
                 &Hero::HeroLihuiResourcePath, &Hero::HeroNameResourcePath, &Hero::SkillID, &Hero::SkillUnlockProgress,
                 &Hero::AddtionalSkill, &Hero::ChainSkillList, &Hero::LevelUpID, &Hero::AttributeID, &Hero::TroopID,
                 &Hero::TroopLv, &Hero::Formation, &Hero::PosWeight, &Hero::PosType, &Hero::BodySize,
                 &Hero::IgnoreCollision, &Hero::IsLead, &Hero::IsFemaleLead, &Hero::IsHero, &Hero::UnionProfitID,
                 &Hero::Quality, &Hero::Aptitude, &Hero::Gender, &Hero::Nation, &Hero::ProfessionIcon,
                 &Hero::Profession, &Hero::TargetPriority, &Hero::PromoteID, &Hero::PromoteTalentId,
                 &Hero::PromoteAttributeId, &Hero::HeroStar, &Hero::StarUpID, &Hero::StarUpAttr,
                 &Hero::AppointmentAptitude, &Hero::HeroBattleZoom, &Hero::TeamHeroPaintingVoice,
                 &Hero::ManOfTheMatchVoice, &Hero::DeadBodyDisappearRule, &Hero::ViewBossTimeline,
                 &Hero::HeroSlotBattleEffectZoom, &Hero::ModelIdDefault, &Hero::FavoriteId, &Hero::FavoriteDes,
                 &Hero::LikeType, &Hero::HateType, &Hero::FavoriteExpId, &Hero::Live2DResourcePath>()
        .Constructor();
// Only hit points, attack and defence have a Grow field beside their Base field; hit, dodge, block
// and the like have a base alone. The list keeps the order of the struct, which makes the two easy
// to compare.
static const auto attribute =
    Engine::Describe<HeroAttribute>("Quillmark.Game.Config.HeroAttribute")
        .Members<&HeroAttribute::BaseCommand, &HeroAttribute::BaseStrength, &HeroAttribute::BaseIntelligence,
                 &HeroAttribute::BasePolity, &HeroAttribute::BaseFashion, &HeroAttribute::BaseCritical,
                 &HeroAttribute::BasePhysicalHit, &HeroAttribute::BaseMagicHit, &HeroAttribute::BaseDodge,
                 &HeroAttribute::Exemption, &HeroAttribute::BaseBlock, &HeroAttribute::BaseToughness,
                 &HeroAttribute::BaseCriticalMultiple, &HeroAttribute::BaseHp, &HeroAttribute::GrowHp,
                 &HeroAttribute::BasePhysicalAttack, &HeroAttribute::BaseMagicAttack,
                 &HeroAttribute::GrowPhysicalAttack, &HeroAttribute::GrowMagicAttack,
                 &HeroAttribute::BasePhysicalDefend, &HeroAttribute::GrowPhysicalDefend,
                 &HeroAttribute::BaseMagicDefend, &HeroAttribute::GrowMagicDefend, &HeroAttribute::PhysicalAttackTalent,
                 &HeroAttribute::PhysicalDefendTalent, &HeroAttribute::MagicAttackTalent,
                 &HeroAttribute::MagicDefendTalent>()
        .Constructor();
// The small first letter of skillChange is the struct's own spelling and has to stay the same in
// both places.
static const auto talent =
    Engine::Describe<PromoteTalent>("Quillmark.Game.Config.PromoteTalent")
        .Members<&PromoteTalent::Id, &PromoteTalent::Name, &PromoteTalent::Des, &PromoteTalent::Attribute,
                 &PromoteTalent::skillChange, &PromoteTalent::AddtionalSkill>()
        .Constructor();
}
