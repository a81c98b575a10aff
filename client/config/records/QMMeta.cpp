/*
 * Describes the meta tables to the engine and owns the four that QMMeta offers through static
 * pointers. Those pointers are null until Init has made the tables, so Init comes before any use
 * of them. The shared flag inited makes repeated calls of Init harmless until Clear resets it.
 */
#include "client/config/records/QMMeta.h"

#include "engine/core/Describe.h"

using Engine::Describe;

namespace Quillmark::Meta
{
namespace Dao
{
static const auto table = Describe<MetaTable>("Quillmark.Meta.Dao.MetaTable")
                              .Members<&MetaTable::Init, &MetaTable::GetAll, &MetaTable::Clear>();

template <class D>
static void Add(std::string_view aName)
{
    // Get is described for each table, as its return type depends on the record; the methods of
    // MetaTable are listed once, above. The word template is needed because the type before it
    // depends on D.
    Describe<D, MetaTable>(aName).template Members<&D::Get>().Constructor();
}

// The value is of no interest: initializing it runs the calls.
static const bool tables = []
{
    Add<SoundsDao>("Quillmark.Meta.Dao.SoundsDao");
    Add<BattleLogicSkillDao>("Quillmark.Meta.Dao.BattleLogicSkillDao");
    Add<BattleLogicSkillEffectDao>("Quillmark.Meta.Dao.BattleLogicSkillEffectDao");
    Add<BattleSceneDao>("Quillmark.Meta.Dao.BattleSceneDao");
    Add<DemoPlayerDao>("Quillmark.Meta.Dao.DemoPlayerDao");
    Add<FakeStartDataDao>("Quillmark.Meta.Dao.FakeStartDataDao");
    Add<RoleDao>("Quillmark.Meta.Dao.RoleDao");
    Add<HeroDao>("Quillmark.Meta.Dao.HeroDao");
    Add<HeroAttributeDao>("Quillmark.Meta.Dao.HeroAttributeDao");
    Add<MusicPageDao>("Quillmark.Meta.Dao.MusicPageDao");
    Add<EffectrationDao>("Quillmark.Meta.Dao.EffectrationDao");
    return true;
}();
}

static const auto description = Describe<QMMeta>("Quillmark.Meta.QMMeta")
                                    .Members<&QMMeta::HeroDao, &QMMeta::mHeroAttributeDao, &QMMeta::mMusicPageDao,
                                             &QMMeta::mEffectrationDao, &QMMeta::Init, &QMMeta::Clear>();

std::shared_ptr<Dao::HeroDao> QMMeta::HeroDao;
std::shared_ptr<Dao::HeroAttributeDao> QMMeta::mHeroAttributeDao;
std::shared_ptr<Dao::MusicPageDao> QMMeta::mMusicPageDao;
std::shared_ptr<Dao::EffectrationDao> QMMeta::mEffectrationDao;
bool QMMeta::inited = false;

void QMMeta::Init()
{
    if (inited) return;
    HeroDao = std::make_shared<Dao::HeroDao>();
    HeroDao->Init();
    mHeroAttributeDao = std::make_shared<Dao::HeroAttributeDao>();
    mHeroAttributeDao->Init();
    mMusicPageDao = std::make_shared<Dao::MusicPageDao>();
    mMusicPageDao->Init();
    mEffectrationDao = std::make_shared<Dao::EffectrationDao>();
    mEffectrationDao->Init();
    // Set last, so an Init that throws midway is repeated in full by the next call.
    inited = true;
}

void QMMeta::Clear()
{
    // After this, Init makes new table objects, and whoever still holds an old one doesn't see
    // them.
    inited = false;
    if (HeroDao) HeroDao->Clear();
    if (mMusicPageDao) mMusicPageDao->Clear();
    if (mEffectrationDao) mEffectrationDao->Clear();
}
}
