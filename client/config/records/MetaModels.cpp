/*
 * Describes the small meta records and the enum of their tables to the engine, and turns a record
 * into text by means of such a description. The descriptions are built during static
 * initialization. Each record's __tostring is an instance of the ToText template in the header,
 * which finds the description of its type and calls the ToText function at the end. That function
 * therefore needs no code for a single type: it walks over the members that were listed here.
 */
#include "client/config/records/MetaModels.h"

#include "engine/core/Describe.h"

namespace Quillmark::Meta
{
// The entries are the enumerators themselves and not pointers, and no constructor is described, as
// this is an enum and not a record.
static const auto alias = Engine::Describe<MetaAlias>("Quillmark.Meta.MetaAlias")
                              .Members<MetaAlias::NONE, MetaAlias::Langue, MetaAlias::FakeStartData, MetaAlias::Role,
                                       MetaAlias::BattleScene, MetaAlias::DemoPlayer, MetaAlias::BattleLogicSkill,
                                       MetaAlias::Sounds, MetaAlias::BattleLogicSkillEffect>();
}

namespace Quillmark::Meta::Model
{
// The explicit template argument picks the template among the two functions named ToText.
// __tostring is the name that Lua uses for the metamethod that turns a value into text.
static const auto sounds = Engine::Describe<Sounds>("Quillmark.Meta.Model.Sounds")
                               .Members<&Sounds::Path, &Sounds::id, &Sounds::path>()
                               .Method<&ToText<Sounds>>("__tostring")
                               .Constructor();
static const auto skill = Engine::Describe<BattleLogicSkill>("Quillmark.Meta.Model.BattleLogicSkill")
                              .Members<&BattleLogicSkill::Path, &BattleLogicSkill::id, &BattleLogicSkill::skillType,
                                       &BattleLogicSkill::path>()
                              .Method<&ToText<BattleLogicSkill>>("__tostring")
                              .Constructor();
static const auto effect = Engine::Describe<BattleLogicSkillEffect>("Quillmark.Meta.Model.BattleLogicSkillEffect")
                               .Members<&BattleLogicSkillEffect::Path, &BattleLogicSkillEffect::id,
                                        &BattleLogicSkillEffect::effectType, &BattleLogicSkillEffect::valueParamInts,
                                        &BattleLogicSkillEffect::valueParamDouble, &BattleLogicSkillEffect::condition>()
                               .Method<&ToText<BattleLogicSkillEffect>>("__tostring")
                               .Constructor();
static const auto scene = Engine::Describe<BattleScene>("Quillmark.Meta.Model.BattleScene")
                              .Members<&BattleScene::Path, &BattleScene::id, &BattleScene::path>()
                              .Method<&ToText<BattleScene>>("__tostring")
                              .Constructor();
static const auto player =
    Engine::Describe<DemoPlayer>("Quillmark.Meta.Model.DemoPlayer")
        .Members<&DemoPlayer::Path, &DemoPlayer::id, &DemoPlayer::name, &DemoPlayer::title_type, &DemoPlayer::age,
                 &DemoPlayer::weight, &DemoPlayer::numbers, &DemoPlayer::sight, &DemoPlayer::addresss>()
        .Method<&ToText<DemoPlayer>>("__tostring")
        .Constructor();
static const auto start =
    Engine::Describe<FakeStartData>("Quillmark.Meta.Model.FakeStartData")
        .Members<&FakeStartData::Path, &FakeStartData::id, &FakeStartData::rolId, &FakeStartData::sceneId>()
        .Method<&ToText<FakeStartData>>("__tostring")
        .Constructor();
static const auto role = Engine::Describe<Role>("Quillmark.Meta.Model.Role")
                             .Members<&Role::Path, &Role::id, &Role::path, &Role::skills>()
                             .Method<&ToText<Role>>("__tostring")
                             .Constructor();
static const auto language = Engine::Describe<Langue>("Quillmark.Meta.Model.Langue")
                                 .Members<&Langue::Path, &Langue::id, &Langue::zh>()
                                 .Method<&ToText<Langue>>("__tostring")
                                 .Constructor();
// The Path of this type and of Effectration below lies outside "ConfigJson/", so their texts stop
// after the name: "DictMusicPage:".
static const auto music = Engine::Describe<MusicPage>("Quillmark.Meta.Model.MusicPage")
                              .Members<&MusicPage::Path, &MusicPage::Id, &MusicPage::Name>()
                              .Method<&ToText<MusicPage>>("__tostring")
                              .Constructor();
static const auto ration = Engine::Describe<Effectration>("Quillmark.Meta.Model.Effectration")
                               .Members<&Effectration::Path, &Effectration::Id, &Effectration::EffectPath>()
                               .Method<&ToText<Effectration>>("__tostring")
                               .Constructor();

// aRecord must point to an object of exactly the type that aKind describes, since the fields are
// found by raw offsets and nothing checks the match. A FakeStartData with id 1, rolId 2 and
// sceneId 3 gives "DictFakeStartData:    id:1    rolId:2    sceneId:3".
std::string ToText(const Engine::Class &aKind, const void *aRecord, bool aWithFields)
{
    std::string text = "Dict" + std::string(aKind.ShortName()) + ":";
    // Only members of the kind FIELD are written. The others, such as the static Path, have no
    // place inside the record, so their offset must not be used.
    for (const Engine::Member &member : aKind.Members)
        if (aWithFields && member.Kind == Engine::EMember::FIELD)
        {
            const void *field = static_cast<const std::byte *>(aRecord) + member.Offset;
            // Both append calls return text itself, so the += at the end adds to text and not to a
            // temporary copy.
            text.append("    ").append(member.Name) += ":" + Engine::Value::From(*member.Type, field).ToText();
        }
    return text;
}
}
