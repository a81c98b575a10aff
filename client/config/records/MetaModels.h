/*
 * Declares small plain records, each with its default values and a static Path, and the means to
 * write them as text. A caller passes a record to the ToText template, which adds the description
 * of the type and the choice between a bare name and a full list of fields, then hands over to the
 * untyped function. Any type with a Path and a description can use it, the large hero records
 * included.
 */
#pragma once

#include "engine/core/TypeOf.h"

namespace Quillmark::Meta::Model
{
// Small records of the meta tables, each with the name of its table's asset.

struct Sounds
{
    static constexpr std::string_view Path = "ConfigJson/sounds";

    int32_t id = 0;
    std::string path;
};

struct BattleLogicSkill
{
    static constexpr std::string_view Path = "ConfigJson/battle_logic_skill";

    int32_t id = 0, skillType = 0;
    std::string path;
};

struct BattleLogicSkillEffect
{
    static constexpr std::string_view Path = "ConfigJson/battle_logic_skill_effect";

    int32_t id = 0, effectType = 0;
    std::vector<int32_t> valueParamInts;
    std::vector<double> valueParamDouble;
    std::string condition;
};

struct BattleScene
{
    static constexpr std::string_view Path = "ConfigJson/battle_scene";

    int32_t id = 0;
    std::string path;
};

struct DemoPlayer
{
    static constexpr std::string_view Path = "ConfigJson/demo_player";

    int32_t id = 0;
    std::string name;
    int32_t title_type = 0, age = 0;
    double weight = 0;
    std::vector<int32_t> numbers;
    std::vector<double> sight;
    std::vector<std::string> addresss;
};

struct FakeStartData
{
    static constexpr std::string_view Path = "ConfigJson/fake_start_data";

    int32_t id = 0, rolId = 0, sceneId = 0;
};

struct Role
{
    static constexpr std::string_view Path = "ConfigJson/role";

    int32_t id = 0;
    std::string path;
    std::vector<int32_t> skills;
};

struct Langue
{
    static constexpr std::string_view Path = "ConfigJson/langue";

    int32_t id = 0;
    std::string zh;
};

struct MusicPage
{
    static constexpr std::string_view Path = "MusicPage.json";

    int32_t Id = 0;
    std::string Name;
};

struct Effectration
{
    static constexpr std::string_view Path = "Effectration.json";

    int32_t Id = 0;
    std::string EffectPath;
};

std::string ToText(const Engine::Class &aKind, const void *aRecord, bool aWithFields);
/// "DictSounds:    id:7    path:sea/wind"; of lists, only what they are. Those of no JSON table have no more than a
/// name.
template <class M>
std::string ToText(M &aRecord)
{
    // ClassOf<M> makes sure that the description fits aRecord, which the untyped function relies
    // on but can't check.
    return ToText(Engine::ClassOf<M>(), &aRecord, M::Path.starts_with("ConfigJson/"));
}
}

namespace Quillmark::Meta
{
/// The tables that are JSON.
enum class MetaAlias : int32_t
{
    // The values count up from 0, so Langue is 1, Sounds 7 and BattleLogicSkillEffect 8. A name
    // put in the middle would shift all that follow it.
    NONE,
    Langue,
    FakeStartData,
    Role,
    BattleScene,
    DemoPlayer,
    BattleLogicSkill,
    Sounds,
    BattleLogicSkillEffect,
};
}
