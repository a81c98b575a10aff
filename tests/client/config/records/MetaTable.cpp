/*
 * Loads tables of records from packed JSON through the Daos and checks caching, error messages and
 * use from scripts. A Dao reads its asset at the first Get or GetAll and answers from memory until
 * Clear. Start packs the role table and begins the game, so it has to come before any Dao is
 * asked. When a test is over, no asset may still be held.
 */
#include "client/assets/AssetMgr.h"
#include "client/config/records/QMMeta.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Meta;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
class MetaTables : public Shop
{
protected:
    void Start(const std::string &aRoles)
    {
        Pack({{"ConfigJson/role", aRoles}});
        Begin();
    }
    // The Daos are locals of the test bodies and are gone by now, so anything still held was not
    // given back.
    ~MetaTables() override
    {
        EXPECT_TRUE(RunUntil([] { return Held() == 0; })) << "everything was given back";
    }

    // The tests compare this with an earlier count instead of a fixed number, since only the
    // difference belongs to them.
    static size_t Loads() { return AssetMgr::Instance->syncLoadOnFrameList.size(); }
};
}

TEST_F(MetaTables, LoadTheirRecordsOnce)
{
    // Records are found by their id, not by their key: 9 is there and 7 is not. The field "server"
    // is no obstacle, and a null path becomes an empty text.
    Start(R"({ "7": { "id": 9, "path": "ada", "skills": [1, 2], "server": true }, "x": { "id": 2, "path": null } })");
    Dao::RoleDao roles;
    const size_t before = Loads();
    ASSERT_TRUE(roles.Get(9));
    EXPECT_EQ(roles.Get(9)->path, "ada");
    EXPECT_EQ(roles.Get(9)->skills, (std::vector<int32_t>{1, 2}));
    EXPECT_EQ(roles.GetAll()->size(), 2u);
    {
        const ExpectedLine line("Role id 7 not found");
        EXPECT_FALSE(roles.Get(7));
    }
    // All the calls above, also the one for a missing id, share a single load.
    EXPECT_EQ(Loads(), before + 1);
    roles.Clear();
    // Clearing twice is allowed, and it is the next Get that loads again, which makes two loads in
    // all.
    roles.Clear();
    EXPECT_EQ(roles.Get(2)->path, "");
    EXPECT_EQ(Loads(), before + 2);
}

TEST_F(MetaTables, SayWhatIsWrong)
{
    const std::pair<const char *, const char *> cases[] = {
        {R"({ "7": { "id": 9, "skills": [1, "two"] } })", "ConfigJson/role: 7.skills[1]: must be a whole number"},
        {R"({ "7": { "id": 99999999999 } })", "ConfigJson/role: 7.id: 99999999999 does not fit 32 bits"},
        {R"({ "7": 5 })", "ConfigJson/role: 7: must be a record"},
        {R"([{ "id": 1 }])", "ConfigJson/role: must be an object of records"},
        {"{\n \"7\": ", "ConfigJson/role: line 2"},
        {"", "ConfigJson/role: there is nothing in it"},
    };
    for (const auto &[text, reason] : cases)
    {
        Start(text);
        Dao::RoleDao roles;
        // A failed load must not be remembered as an empty table, or the second Get would return
        // nothing instead of throwing.
        for (int i = 0; i < 2; ++i) try // it is tried anew each time
            {
                roles.Get(9);
                ADD_FAILURE() << text;
            }
            catch (const std::runtime_error &error)
            {
                EXPECT_EQ(std::string(error.what()).substr(0, std::string(reason).size()), reason);
            }
    }

    // These two mistakes don't throw. Of two records with one id the first stays, and a table
    // whose asset is missing answers as if it had no records.
    const ExpectedLine twice("ConfigJson/role: b: id 1 is there twice"),
        missing("Load Dao ConfigJson/battle_scene Error AssetNotFound"), scene("BattleScene id 1 not found"),
        asset("configjson/battle_scene not found");
    Start(R"({ "a": { "id": 1, "path": "first" }, "b": { "id": 1, "path": "second" } })");
    EXPECT_EQ(Dao::RoleDao().Get(1)->path, "first");
    EXPECT_FALSE(Dao::BattleSceneDao().Get(1));
}

TEST_F(MetaTables, ServeScripts)
{
    Start(R"({ "7": { "id": 9, "path": "ada" } })");
    const ExpectedLine role("Role id 0 not found"), hero("Hero id 1 not found");
    LuaEnvironment lua;
    // Get takes "9" as 9 and a missing argument as 0, which explains the expected line about id 0,
    // but "ada" fails. Clear may be called in the middle of a loop, and records already handed out
    // stay readable. A second Init keeps the Daos; only Clear followed by Init makes new ones.
    lua.Run(R"lua(
        local roles = Quillmark.Meta.Dao.RoleDao()
        assert(roles:Get(9).path == "ada" and roles:Get("9") == roles:Get(9) and roles:Get() == nil)
        assert(not pcall(roles.Get, roles, "ada") and not pcall(roles.Get))
        local all = roles:GetAll()
        for id, record in pairs(all) do
            assert(id == 9 and record == all[9])
            roles:Clear() -- while somebody goes through them
        end
        assert(#all == 0 and #roles:GetAll() == 1 and all[9].id == 9)

        local meta = Quillmark.Meta.QMMeta
        meta.Clear()
        meta.Init()
        local heroes = meta.HeroDao
        meta:Init()
        assert(meta.HeroDao == heroes and heroes:Get(1) == nil and heroes:GetAll() == nil)
        meta.Clear()
        meta.Init()
        assert(meta.HeroDao ~= heroes))lua",
            "test");
}
