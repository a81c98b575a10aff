/*
 * Checks marks on the ground and dropped things by running Lua calls and comparing the pixels
 * drawn afterwards with expected colours. `Marks` turns the camera to look straight down, so that
 * points of the ground map to pixels; its test of dropped things turns it back to the front.
 * Numbered marks are held by `GroundMesh` itself and not by the fixture, which therefore clears
 * them at the end. The last test has a fixture of its own, as it loads sprites from packed files.
 */
#include "client/world/effects/DropItemExtended.h"
#include "client/world/effects/GroundMesh.h"

#include "Field.h"
#include "engine/core/Files.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::GroundMesh;
using Quillmark::Framework::SceneEx::DropItemExtended;

namespace
{
/// Seen from above: x goes right, and z up.
class Marks : public Field
{
protected:
    Marks()
    {
        // From 10 units above, a quarter turn about x makes the camera look down. `none` is the
        // rotation that changes nothing, with w first.
        mCamera->Transform().SetPosition({0, 10, 0});
        mCamera->Transform().SetAngles({90, 0, 0});
        Lua().Globals().Set("none", Quaternion(1, 0, 0, 0));
    }
    ~Marks() override { GroundMesh::Clear(); }

    Pixel Under(float aX, float aZ) const
    {
        const Vector3 place = mCamera->WorldToScreen({aX, 0, aZ});
        return Look().At(int32_t(place.x), int32_t(place.y));
    }
    Material *ShaderFile(const std::string &aName)
    {
        const Bytes text = Files::Read(Source("tests/client/world/effects/" + aName));
        return MaterialOf(std::string(text.begin(), text.end()));
    }
    /// Lies on the ground, 2 units wide.
    Mesh *Plate()
    {
        auto *plate = New<Mesh>("plate");
        plate->SetPoints({{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}});
        plate->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        plate->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
        Keep(plate);
        return plate;
    }
};
}

// Each case draws one shape at (1, 1) on the ground, with yellow for the filled part and red for
// the rest. The quad takes half its width and half its length and starts at the centre: 2 and 3
// cover x from -1 to 3 and z from 1 to 7, and a fill of 0.5 ends at z = 4. The circle fills
// outwards from its middle, so radius 4 at 0.5 is yellow up to 2.
TEST_F(Marks, ShowAShapeAndHowFarItIsFilled)
{
    const Pixel yellow(255, 235, 4, 255), magenta(255, 0, 255, 255);
    struct Case
    {
        const char *Draw;
        std::vector<std::pair<Vector2, Pixel>> Seen;
    };
    // The fan lies between the radii 2 and 6 and reaches 45 degrees to either side. (3.3, 4) is
    // about 37 degrees off its middle line and still in it, (4.5, 4) about 49 degrees and outside.
    // Half filled, it is yellow up to 4, midway between the radii.
    for (const Case &each : std::initializer_list<Case>{
             {"G.DrawQuad(mark, 2, 3, 0.5, centre, none)",
              {{{0, 0}, BLACK}, {{2.7f, 2}, yellow}, {{-0.7f, 4.9f}, RED}, {{1, 6.8f}, RED}, {{1, 7.3f}, BLACK}}},
             {"G.DrawQuad(mark, 2, 3, 1, centre, Engine.Quaternion.Euler(0, 90, 0))",
              {{{5, 2.5f}, yellow}, {{1, 5}, BLACK}}},
             {"G.DrawCircle(mark, 4, 0.5, centre)",
              {{{1, 2.8f}, yellow}, {{1, 4}, RED}, {{-2.7f, 1}, RED}, {{1, 5.3f}, BLACK}}},
             {"G.DrawCircle(mark, 4, 0, centre)", {{{1.1f, 1.1f}, RED}}},
             {"G.DrawFan(mark, 6, 2, 90, 0.5, centre, none)",
              {{{1, 2}, BLACK},
               {{1, 4}, yellow},
               {{1, 6}, RED},
               {{3.3f, 4}, yellow},
               {{4.5f, 4}, BLACK},
               {{1, -3}, BLACK}}},
         })
    {
        Run("G = Quillmark.Framework.GroundMesh; centre = Engine.Vector3(1, 0, 1); mark = G.InitGroundMesh(3)");
        Run(each.Draw);
        for (const auto &[place, color] : each.Seen) EXPECT_EQ(Under(place.x, place.y), color) << each.Draw << place.x;
        Run("G.restoreGroundMesh(mark)");
        // A mark given back must vanish at once, and its number must be free for the next case.
        EXPECT_EQ(Under(1, 4), BLACK);
    }

    // 25 at a time; others draw nothing, and nobody minds.
    Run(R"(
        for i = 0, 24 do assert(G.InitGroundMesh(i) == i) end
        assert(G.InitGroundMesh(1) == -1)
        G.restoreGroundMesh(3); G.restoreGroundMesh(3); G.restoreGroundMesh(-1); G.restoreGroundMesh(25)
        assert(G.InitGroundMesh(1) == 3)
        for _, wrong in ipairs({ -1, 25, 1 << 30 }) do
            G.DrawQuad(wrong, 9, 9, 1, centre, none)
            assert(not G.GetOrInit(wrong, 0) and not G.GetOrInitOverlay(wrong, 0))
        end
        G.DrawFan(4, 0, 0, 720, -1, centre, none)
    )");
    // The refused numbers and the fan without a radius have left no trace.
    EXPECT_EQ(Under(1, 4), BLACK);
    // In Lua 1 / 0 is infinity, which is answered with this message.
    const ExpectedLine line("a mark on the ground has no size");
    Run("G.DrawCircle(3, 1 / 0, 1, centre)");
    Run("G.restoreGroundMesh(7); G.DrawCircle(7, 3, 1, centre)"); // without being asked for
    // Two units from the centre of a circle of radius 3: it does show, but in magenta instead of a
    // mark's own colours.
    EXPECT_EQ(Under(1, 3), magenta);
    Scene::Load("next", {});
    Run("assert(G.InitGroundMesh(1) == 0)"); // the others went with their scene
}

// A marker has two plates, one above the other, of which the lower material draws the rim. Only
// the last argument of `SyncPosition` makes it age here, since looking takes no time. That is why
// `light` can be called freely between the steps.
TEST_F(Marks, FollowAndDissolve)
{
    Material *over = ShaderFile("ground-mark.shader"), *under = ShaderFile("ground-mark.shader");
    under->SetKeyword("RIM", true);
    mNamed.insert({{"plate", Plate()}, {"over", over}, {"under", under}});
    const SceneObject *marker =
        Put("marker", R"({ "components": [{ "type": "Quillmark.Framework.SceneEx.GroundMeshExtended" }], "children": [
        { "components": [{ "type": "Engine.MeshRenderer", "Mesh": "plate", "Material": "over" }] },
        { "components": [{ "type": "Engine.MeshRenderer", "Mesh": "plate", "Material": "under" }] }] })",
            "Quillmark.Framework.SceneEx.GroundMeshExtended");
    const auto light = [&] { return Light(Look()); };
    Run("marker:SyncPosition(Engine.Vector3(), none, 1)");
    EXPECT_EQ(light(), 0) << "it waits";

    Run("place, size = Engine.Vector3(3, 5, 2), Engine.Vector3(4, 4, 4)");
    Run("marker:InitGroundMesh(place, none, size, 30, 2, 2)");
    // The plate is 2 wide and scaled by 4, so around x = 3 it reaches from -1 to 7. -0.84 is just
    // inside its edge, 6.4 further in.
    EXPECT_EQ(Under(3 - 3.84f, 2), RED) << "the rim";
    EXPECT_GT(Under(3 + 3.4f, 2).r, 60);
    // The height of 5 that was asked for is not kept: the marker lies just above the ground.
    EXPECT_FLOAT_EQ(marker->Transform().Position().y, 0.1f);
    float before = light();
    for (int i = 0; i < 4; ++i)
    {
        Run("marker:SyncPosition(place, none, 0.5)");
        // Every step of half a second must cost more than the light of 50 white pixels, so it
        // fades gradually and doesn't just vanish at the end. After four steps its 2 seconds are
        // over, and a fifth removes the rim too.
        EXPECT_LT(light(), before - 50) << i;
        before = light();
    }
    EXPECT_EQ(Under(3 + 3.4f, 2), BLACK) << "the rim alone is left";
    Run("marker:SyncPosition(place, none, 0.5)");
    EXPECT_EQ(light(), 0);

    // It can be shown again, for good or for a moment.
    const Pixel grey(128, 128, 128, 255);
    // A last argument of -1 never runs out, even after 1e9 seconds. The marker has also moved from
    // the origin to x = -4, where its rim is at about -8. Both 7 and -1 as the argument before it
    // give grey.
    Run("marker:InitGroundMesh(Engine.Vector3(), none, size, 0, 7, -1); marker:SyncPosition(Engine.Vector3(-4, 0, 0), "
        "none, 1e9)");
    EXPECT_EQ(Under(-4 - 3.84f, 0), grey);
    // With 0 it is still seen after a step of no time, and gone after the smallest real one.
    Run("marker:InitGroundMesh(place, none, size, 0, -1, 0); marker:SyncPosition(place, none, 0)");
    EXPECT_EQ(Under(3 - 3.84f, 2), grey);
    EXPECT_EQ(Under(3 + 3.4f, 2), BLACK);
    Run("marker:SyncPosition(place, none, 0.01)");
    EXPECT_EQ(light(), 0);
}

// The object starts inactive and has one plate instead of two. The script's call alone must make
// it visible, and the lacking child costs a message with the object's name but not the plate that
// is there. After `OnDestory` a further `SyncPosition` must do no harm.
TEST_F(Marks, AreThereAsSoonAsScriptsWantThem)
{
    mNamed.insert({{"plate", Plate()}, {"plain", ShaderFile("ground-mark.shader")}});
    const ExpectedLine line("OnCreate on \"Half\": it lacks a child with a mesh");
    Put("marker", R"({ "name": "Half", "active": false,
        "components": [{ "type": "Quillmark.Framework.SceneEx.GroundMeshExtended" }],
        "children": [{ "components": [{ "type": "Engine.MeshRenderer", "Mesh": "plate", "Material": "plain" }] }] })",
        "Quillmark.Framework.SceneEx.GroundMeshExtended");
    Run("marker:InitGroundMesh(Engine.Vector3(), none, Engine.Vector3(5, 5, 5), 0, 0, 1)");
    EXPECT_GT(Light(Look()), 100);
    Run("marker:OnDestory(); marker:SyncPosition(Engine.Vector3(), none, 0)");
    EXPECT_EQ(Light(Look()), 0);
}

// The first child shows the thing itself and the third, if there is one, a frame behind it. Each
// `drop` replaces the script's `item`, so the earlier object is destroyed first and can't show in
// the next picture.
TEST_F(Marks, OfDroppedThingsAreStretched)
{
    mCamera->Transform().SetPosition({0, 0, -10});
    mCamera->Transform().SetAngles({});
    mNamed.insert({{"item", ShaderFile("drop-item.shader")},
                   {"large", ToSprite(Picture(8, 8, GREEN))},
                   {"frame", ToSprite(Picture(8, 8, BLUE))}});
    const std::string shown =
        R"({ "components": [{ "type": "Engine.SpriteRenderer", "Sprite": "large", "Material": "item" }] })";
    const std::string frame =
        R"({ "position": [0, 0, 1], "components": [{ "type": "Engine.SpriteRenderer", "Sprite": "frame", "Material": "item" }] })";
    const auto drop = [&](const std::string &aChildren)
    {
        return Put("item",
                   R"({ "components": [{ "type": "Quillmark.Framework.SceneEx.DropItemExtended" }], "children": [)" +
                       aChildren + "] }",
                   "Quillmark.Framework.SceneEx.DropItemExtended");
    };
    SceneObject *single = drop(shown);
    Run("item:Scale(1, 0.5)");
    // The sprite of 8 x 8 becomes 8 wide and 4 high: its upper edge is at 2, between the two
    // points checked.
    EXPECT_EQ(At({3.8f, 0}), GREEN);
    EXPECT_EQ(At({0, 1.8f}), GREEN);
    EXPECT_EQ(At({0, 2.2f}), BLACK);
    DestroyNow(single);

    SceneObject *framed = drop(shown + ", {}, " + frame);
    Run("item:Scale(1, 0.5); item:SetPosition(Engine.Vector3(1, 0, 0))");
    // With a frame the same scale gives a smaller sprite, which leaves a border: its upper edge is
    // now between 1 and 1.2 instead of at 2. The points are shifted by 1 as the item is.
    EXPECT_EQ(At({1 + 2.1f, 0}), GREEN);
    EXPECT_EQ(At({1 + 2.3f, 0}), BLUE);
    EXPECT_EQ(At({1, 1}), GREEN);
    EXPECT_EQ(At({1, 1.2f}), BLUE);
    // An owner is no sprite, so the thing shows nothing and the frame behind it is seen.
    Run("item:SetSprite(item.Owner)");
    EXPECT_EQ(At({1, 0}), BLUE);
    Lua().Globals().Set("sprite", mNamed["white"]);
    Run("item:SetSprite(sprite); item:Scale(100, 100)");
    EXPECT_EQ(At({1, 0}), WHITE);
    Run("item:SetSprite(); item:OnDestory()");
    EXPECT_EQ(Light(Look()), 0);
    DestroyNow(framed);

    const SceneObject *small = Put("item",
                                   R"({ "components": [{ "type": "Engine.SphereCollider", "Radius": 0.1 },
        { "type": "Quillmark.Framework.SceneEx.DropItemExtended" }], "children": [)" +
                                       shown + "] }",
                                   "Quillmark.Framework.SceneEx.DropItemExtended");
    // The component adds a collider to the small one of the template. A copy must have two as
    // well, not three. The cast gives both entries of the list the same type.
    for (const SceneObject *item : {small, static_cast<const SceneObject *>(SceneObject::Copy(*small))})
        EXPECT_EQ(item->GetAllBelow<SphereCollider>().size(), 2u) << "fingers meet it beyond its template's own";
}

namespace
{
class DroppedThings : public Shop
{
};
}

// A sprite is named by its file with its own name in brackets. If loading fails, the renderer
// keeps what it showed before.
TEST_F(DroppedThings, LoadWhatTheyShow)
{
    const Bytes png = Picture(2, 2, RED).ToPng();
    Pack({{"Items/coin.png", {png.begin(), png.end()}}});
    Begin();
    SceneObject *item = SceneObject::Make("Coin");
    auto *renderer = SceneObject::Make("Look", &item->Transform())->Add<SpriteRenderer>();
    auto *drop = item->Add<DropItemExtended>();
    drop->LoadSprite("Items/coin.png[coin]");
    const Sprite *coin = renderer->Sprite.Get();
    ASSERT_TRUE(coin);
    EXPECT_EQ(coin->Name(), "coin");
    // Both lines are expected for one failed load: the file is reported in lower case, the sprite
    // as it was written.
    const ExpectedLine file("items/pearl.png not found"), sprite("Items/pearl.png[pearl] failed");
    drop->LoadSprite("Items/pearl.png[pearl]");
    EXPECT_EQ(renderer->Sprite.Get(), coin) << "it stays";
}
