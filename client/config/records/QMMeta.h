/*
 * Names a table type for each of eleven models, seven on `JsonDao` and four on `EmptyDao`, and
 * keeps one shared instance of each of the four. They are static, so whoever calls `Init` or
 * `Clear` does it for the whole program.
 */
#pragma once

#include "client/config/records/MetaHero.h"
#include "client/config/records/MetaModels.h"
#include "client/config/records/MetaTable.h"

namespace Quillmark::Meta
{
namespace Dao
{
using SoundsDao = JsonDao<Model::Sounds>;
using BattleLogicSkillDao = JsonDao<Model::BattleLogicSkill>;
using BattleLogicSkillEffectDao = JsonDao<Model::BattleLogicSkillEffect>;
using BattleSceneDao = JsonDao<Model::BattleScene>;
using DemoPlayerDao = JsonDao<Model::DemoPlayer>;
using FakeStartDataDao = JsonDao<Model::FakeStartData>;
using RoleDao = JsonDao<Model::Role>;

using HeroDao = EmptyDao<Model::Hero>;
using HeroAttributeDao = EmptyDao<Model::HeroAttribute>;
using MusicPageDao = EmptyDao<Model::MusicPage>;
using EffectrationDao = EmptyDao<Model::Effectration>;
}

/// The meta tables that everybody shares.
class QMMeta
{
public:
    // This member has the same name as the type alias, so the type has to be written with `Dao::`
    // in front.
    static std::shared_ptr<Dao::HeroDao> HeroDao;
    static std::shared_ptr<Dao::HeroAttributeDao> mHeroAttributeDao;
    static std::shared_ptr<Dao::MusicPageDao> mMusicPageDao;
    static std::shared_ptr<Dao::EffectrationDao> mEffectrationDao;

    /// Makes them, unless they are there.
    static void Init();
    /// The next `Init` makes new ones.
    static void Clear();

private:
    static bool inited;
};
}
