/*
 * Checks the configuration records from three sides: the layout their descriptions give, how Lua
 * scripts read and write them, and how two of them arrive as components of a scene template. The
 * first test walks the known classes by their prefix, so a new record is covered without being
 * named here. The last one works on process-wide state, the manager's instance and the global
 * shader textures, and therefore destroys the scene objects it makes.
 */
#include "client/config/records/PScrObjDataManager.h"
#include "client/config/records/TaskRoot.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/render/CubeTexture.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

#include <gtest/gtest.h>

using namespace Engine;

/// Files have their columns in this order, and copies are made by the descriptions.
TEST(Records, AreDescribedFieldByField)
{
    int records = 0;
    for (const auto &[name, type] : Class::Known())
    {
        const bool isRecord = name.starts_with("Quillmark.Game.Config.") || name.starts_with("Quillmark.Meta.Model.");
        if (!isRecord) continue;
        ++records;
        // The first byte after the previous field. Padding to an alignment of 8 takes at most 7
        // bytes, so a field that starts 8 or more bytes later has something undescribed before it:
        // after an int32_t at 0, end is 4, and an offset of 8 passes while 16 fails.
        size_t end = 0;
        for (const Member &member : type->Members)
            if (member.Kind == EMember::FIELD)
            {
                EXPECT_GE(member.Offset, end) << name << "." << member.Name << " comes too late";
                EXPECT_LT(member.Offset, end + 8) << "something is missing before " << name << "." << member.Name;
                end = member.Offset + member.Type->Size;
            }
        EXPECT_LT(type->Size, end + 8) << "something is missing at the end of " << name;
    }
    // Without the count the test would also pass if no record were found. It has to change when a
    // record is added or removed.
    EXPECT_EQ(records, 22);
}

TEST(Records, ServeScripts)
{
    LuaEnvironment lua;
    // Assignments convert: "7" becomes 7, 2.9 loses its fraction and nil empties a text. Reading
    // an unknown member gives nil, but writing one, like the misspelt Nmae, is an error.
    lua.Run(R"lua(
        local config, model = Quillmark.Game.Config, Quillmark.Meta.Model
        local hero = config.Hero()
        assert(hero.Id == 0 and hero.AnimateResourcePath == "" and #hero.SkillID == 0 and #hero.ChainSkillList == 0)
        hero.Id, hero.HeroName, hero.AnimateResourcePath = "7", 2.9, nil
        hero.SkillID, hero.ChainSkillList = {1, 2}, {{1}, {2, 3}}
        hero.ChainSkillList[1][2] = 5
        assert(hero.Id == 7 and hero.HeroName == 2 and hero.AnimateResourcePath == "" and hero.SkillID[2] == 2)
        assert(hero.ChainSkillList[1][2] == 5 and #hero.ChainSkillList[2] == 2)
        for _, absurd in ipairs({"many", 2^40, {}, hero}) do assert(not pcall(function() hero.Id = absurd end)) end
        assert(not pcall(function() hero.SkillID = 5 end) and not pcall(function() hero.Nmae = 5 end))

        assert(#model.Hero().SkillIDList == 0 and hero.SkillIDList == nil) -- another Hero
        local battle = config.BattleConfig()
        battle.CameraStretchingParameter = {{0.5, 1}, {2}}
        assert(battle.CameraStretchingParameter[1][1] == 0.5 and config.LocalizeUi().Text == "")

        local sounds = model.Sounds()
        sounds.id, sounds.path = 7, "sea/wind"
        assert(tostring(sounds) == "DictSounds:    id:7    path:sea/wind", tostring(sounds))
        assert(tostring(model.Hero()) == "DictHero:" and tostring(model.Role()):find("skills:%S+") and
               model.Role.Path == "ConfigJson/role"))lua",
            "test");
}

TEST(Records, ComeWithScenes)
{
    const Ref<CubeTexture> cube = New<CubeTexture>("sky");
    // Gives the cube for whatever name and class is asked, so "sky" needs no asset.
    const auto find = [&](std::string_view, const Class &) -> Object * { return cube.Get(); };
    SceneObject *pattern = ReadTemplate(R"({ "components": [
        { "type": "Quillmark.Dungeon.Config.TaskRoot", "configs": [{ "ind": 3, "x": 1.5 }, { "y": 2 }] },
        { "type": "PScrObjData.PScrObjDataManager", "CharacterMainSceneReflectioCube": "sky",
          "bombLightIntensityCurve": [{ "Value": 2 }] }] })",
                                        "dungeon.objtpl", find);
    SceneObject *dungeon = SceneObject::Copy(*pattern);
    // The pattern goes before the copy is looked at, so the copy must have values of its own.
    DestroyNow(pattern);
    const auto *tasks = dungeon->Get<Quillmark::Dungeon::Config::TaskRoot>();
    ASSERT_EQ(tasks->configs.size(), 2u);
    EXPECT_EQ(tasks->configs[0].x, 1.5f);

    using PScrObjData::PScrObjDataManager;
    const auto *holder = PScrObjDataManager::Instance();
    ASSERT_EQ(holder, dungeon->Get<PScrObjDataManager>());
    EXPECT_EQ(holder->BombLightIntensityCurve().Evaluate(1), 2);
    const auto shown = [] { return ShaderValues::Global.Textures.Find("_characterMainSceneReflectioCube"); };
    ASSERT_TRUE(shown());
    EXPECT_EQ(shown()->Get(), cube.Get());

    SceneObject *next = SceneObject::Make("next");
    const auto *later = next->Add<PScrObjDataManager>();
    // The newer manager takes over at once, and as it has no cube the global texture is taken
    // away.
    EXPECT_FALSE(shown()) << "it has none";
    DestroyNow(dungeon);
    // Destroying the older manager must not clear the instance that the newer one has become.
    EXPECT_EQ(PScrObjDataManager::Instance(), later);
    DestroyNow(next);
    EXPECT_EQ(PScrObjDataManager::Instance(), nullptr);
}
