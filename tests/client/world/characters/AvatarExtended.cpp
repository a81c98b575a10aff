/*
 * Tests an avatar that swaps, tints and fades the materials of the renderers below it, judged
 * mostly by two pixels of a drawn picture. The fixture builds a hero from materials that others
 * share and hands its avatar to Lua; the tests then run scripts, let time pass and compare
 * colours. Much of this is about ownership: a change must reach the avatar's own materials and
 * leave the shared ones, other heroes, copies and attached objects as they were. Steps within a
 * test build on one another, so their order matters.
 */
#include "client/world/characters/AvatarExtended.h"

#include "engine/render/MeshRenderer.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::SceneEx::AvatarExtended;

namespace
{
using Pixels = std::pair<Pixel, Pixel>;

/// Heroes of a red body and a green weapon side by side, all of the same two materials. Scripts know the first by its
/// `avatar`, and the materials too.
class AvatarExtendedTest : public ScriptDesk
{
protected:
    AvatarExtendedTest()
    {
        AddCamera();
        std::vector<MeshVertex> corners;
        // The corners run round the square from the lower left, and both triangles share the
        // diagonal between corners 0 and 2.
        for (const Vector2 corner : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
            corners.push_back({.Position = {corner, 0}});
        mSquare->Set(corners, {{0, 1, 2, 2, 3, 0}});
        Keep(mSquare);
        MakeMaterial("body", "hero_body", {1, 0, 0, 1});
        // The ending of this name matters: a replacement called hero_weapon_of_night has to find
        // this material all the same.
        MakeMaterial("weapon", "hero_weapon.mat (Instance)", {0, 1, 0, 1});
        MakeMaterial("night", "night", {0, 0, 1, 1});
        mHero = MakeHero(0);
        Lua().Globals().Set("avatar", mHero->Add<AvatarExtended>());
    }

    // MakeHero reads the materials back from these Lua globals, so they have to be set before a
    // hero is made.
    void MakeMaterial(const char *aVariable, const std::string &aName, const Color &aColor)
    {
        Material *material = Material::Of(nullptr);
        material->SetName(aName);
        material->Colors["_Color"] = aColor;
        Keep(material);
        Lua().Globals().Set(aVariable, material);
    }

    SceneObject *MakeHero(float aHeight)
    {
        SceneObject *hero = SceneObject::Make("Hero");
        hero->Transform().SetPosition({0, aHeight, 0});
        // The name serves twice, for the part and for the global that holds its material.
        for (const auto &[name, x] : {std::pair("body", -2.0f), std::pair("weapon", 2.0f)})
        {
            SceneObject *part = SceneObject::Make(name, &hero->Transform());
            part->Transform().SetLocalPosition({x, 0, 0});
            auto *renderer = part->Add<MeshRenderer>();
            renderer->SetMesh(mSquare);
            renderer->SetMaterial(Lua().Globals().Get<Material *>(name));
        }
        return hero;
    }

    /// What the hero at that height shows: body and weapon.
    Pixels Look(float aHeight = 0)
    {
        const Picture picture = Draw();
        // A unit is 20 pixels and the origin lies at 200, so the parts at x -2 and 2 are met at
        // 160 and 240, and a hero at height 5 in row 300.
        const int32_t y = 200 + int32_t(aHeight * 20);
        return {picture.At(160, y), picture.At(240, y)};
    }

    Mesh *mSquare = New<Mesh>("square");
    // Turns false once the hero is destroyed, which the fading test checks.
    Ref<SceneObject> mHero;
};
}

TEST_F(AvatarExtendedTest, PutsOnOtherLooks)
{
    MakeHero(5); // without an avatar; shows what becomes of the shared materials
    Run(R"lua(
        local look = Quillmark.Framework.SceneEx.MaterialDefine()
        look.name, look.materialArr = "Night", { night }
        avatar.PredefinedMaterial = { look }
        avatar:FindMaterialInfo()
        avatar:SetShadowHeight(2)
    )lua");
    {
        // The look has one material for two renderers. The body gets it and turns blue; the weapon
        // goes without, which logs this line, and stays green.
        const ExpectedLine line("missing material for Night");
        Run("avatar:ReplacePredefinedMaterial('Night')");
    }
    EXPECT_EQ(Look(), Pixels(BLUE, GREEN));
    // The plane ends in the 2 given to SetShadowHeight before the look was put on, so a material
    // that comes later gets it too. The shared `night` must have none.
    Run(R"lua(
        avatar:SetMaterialProperty("_Color", 1, 1, 1, 1)
        local shown = avatar.MaterialInfoArray[1].RendererComp.Material
        assert(shown.Vectors._ShadowPlane == Engine.Vector4(0, 1, 0, 2))
        assert(shown ~= night and not night.Vectors._ShadowPlane)
    )lua");
    EXPECT_EQ(Look(), Pixels(WHITE, WHITE));
    // Without a name the native materials return. The body had night on when it was tinted, so it
    // is red again; the weapon wore its native one, which stays white.
    Run("avatar:ReplacePredefinedMaterial()");
    EXPECT_EQ(Look(), Pixels(RED, WHITE));
    EXPECT_EQ(Look(5), Pixels(RED, GREEN));

    // A copy has all its own.
    {
        const ExpectedLine line("missing material for Night");
        Run("avatar:ReplacePredefinedMaterial('Night')");
    }
    SceneObject *copy = SceneObject::Copy(*mHero);
    copy->Transform().SetPosition({0, -5, 0});
    Lua().Globals().Set("other", copy->Get<AvatarExtended>());
    Run("other:SetMaterialProperty('_Color', 0, 1, 0, 1)");
    // Night is white the second time as well, because the tint went to the avatar's own instance
    // of it. Turning the copy green has not touched that.
    EXPECT_EQ(Look(), Pixels(WHITE, WHITE));
    DestroyNow(mHero);
    EXPECT_EQ(Look(-5), Pixels(GREEN, GREEN));
}

TEST_F(AvatarExtendedTest, ReplacesMaterialsByTheirNames)
{
    // Replacing twice must do no more than replacing once.
    Run("night.Name = 'hero_weapon_of_night'; avatar:ReplaceMaterial(night); avatar:ReplaceMaterial(night)");
    EXPECT_EQ(Look(), Pixels(RED, BLUE));
    Run(R"lua(
        avatar:OffsetRenderQueue(10)
        avatar:OffsetRenderQueue(10)
        assert(avatar.MaterialInfoArray[2].MaterialReplaceInstance.Queue == 2020)
        avatar:RevertRenderQueue()
        assert(avatar.MaterialInfoArray[2].MaterialReplaceInstance.Queue == 2000)
        avatar:ReplaceMaterial()
    )lua");
    EXPECT_EQ(Look(), Pixels(RED, GREEN));
    // FindMaterialInfo takes what is worn at that moment as native, so going back afterwards leads
    // to night and no longer to green.
    Run("avatar:ReplaceMaterial(night); avatar:FindMaterialInfo(); avatar:ReplaceMaterial()");
    EXPECT_EQ(Look(), Pixels(RED, BLUE)); // which is its native one now
    // A name that is merely the beginning of the others, as hero is of hero_body, must match
    // nothing.
    const ExpectedLine line("not found corresponding material for hero, replace failed");
    Run("night.Name = 'hero'; avatar:ReplaceMaterial(night)");
}

TEST_F(AvatarExtendedTest, KnowsTheModelThatIsThere)
{
    SceneObject *model = MakeHero(0);
    // Works on a copy of the list of children, since destroying one changes the list itself.
    for (Engine::Transform *part : std::vector(mHero->Transform().Children())) DestroyNow(&part->Owner());
    // The parts the avatar knew are gone and new ones hang one level deeper, so it has to look
    // again by itself.
    model->Transform().SetParent(&mHero->Transform());
    Run("avatar:SetMaterialProperty('_Color', 1, 1, 1, 1)");
    EXPECT_EQ(Look(), Pixels(WHITE, WHITE));
    // With the weapon's entry alone left in the array, the body keeps its white.
    Run("avatar.MaterialInfoArray = { avatar.MaterialInfoArray[2] }; avatar:SetMaterialProperty('_Color', 0, 0, 1, 1)");
    EXPECT_EQ(Look(), Pixels(WHITE, BLUE)) << "scripts may choose some of it";
}

TEST_F(AvatarExtendedTest, LeavesAloneWhatIsHungOnIt)
{
    // The ring hangs below the body. Two materials for four renderers would go astray if its parts
    // were counted, and the weapon would get none.
    SceneObject *ring = MakeHero(2.5f); // above, and in the order before the weapon
    ring->Transform().SetParent(mHero->Transform().Child(0));
    Run(R"lua(
        local look = Quillmark.Framework.SceneEx.MaterialDefine()
        look.name, look.materialArr = "Night", { night, night }
        avatar.PredefinedMaterial = { look }
        avatar:ReplacePredefinedMaterial("Night")
        avatar:SetMaterialProperty("_Emission", 1, 1, 1, 1)
    )lua");
    // Blue with a full white emission shows as white, on the hero's own two parts.
    EXPECT_EQ(Look(), Pixels(WHITE, WHITE));
    EXPECT_EQ(Look(2.5f), Pixels(RED, GREEN));
}

TEST_F(AvatarExtendedTest, FadesAndCallsBackOnce)
{
    AddSprite({-2, 0, 5}, BLUE, 4); // behind the body
    Run("ends = 0; function over() ends = ends + 1 end; avatar:AlphaTransitTo(0, 1, over)");
    {
        // A second fade is refused while one runs, and its callback is dropped: `ends` is 1 later
        // on, not 2.
        const ExpectedLine line("alpha transition in progress!");
        Run("avatar:AlphaTransitTo(1, 1, over)");
    }
    Pass(0.5);
    // Half of the red body over the blue sprite gives about 128 of both.
    const Pixel half = Look().first;
    EXPECT_NEAR(half.r, 128, 8);
    EXPECT_NEAR(half.b, 128, 8);
    Run("assert(ends == 0)");
    Pass(0.6);
    EXPECT_EQ(Look(), Pixels(BLUE, BLACK));

    // It comes back from within a callback, as solid as it was.
    Run("assert(ends == 1); avatar:AlphaTransitTo(0, 0, function() over(); avatar:AlphaTransitTo(1, 0.1, over) end)");
    // Both fades end in this time, the one of 0 seconds and the one of 0.1 begun by its callback,
    // which makes 3 ends in all.
    Pass(0.3);
    EXPECT_EQ(Look(), Pixels(RED, GREEN));
    Run("assert(ends == 3)");

    // The avatar has to survive being destroyed by the very callback it is calling.
    Run("avatar:AlphaTransitTo(0, 0, function() over(); avatar.Owner:DestroyNow() end)");
    Pass(0.1);
    EXPECT_FALSE(mHero);
    Run("assert(ends == 4)");
}

TEST_F(AvatarExtendedTest, GetsItsOwnLookBackAfterOneThatAllShare)
{
    // Puts the shared material on behind the avatar's back, so that the fade starts from one which
    // is not its own.
    Run(R"lua(
        for _, info in ipairs(avatar.MaterialInfoArray) do info.RendererComp.Material = night end
        avatar:AlphaTransitTo(0.5, 0)
    )lua");
    Pass(0.1);
    Run("avatar:ReplaceMaterial()");
    EXPECT_EQ(Look(), Pixels(RED, GREEN));
}

TEST_F(AvatarExtendedTest, EndsWithItsFade)
{
    // The callback would fail the test if it still came after its avatar has ended.
    Run("avatar:AlphaTransitTo(0, 1, function() error('nobody is there') end)");
    DestroyNow(mHero);
    Pass(1.5);
}
