/*
 * Drives the lightmap functions from Lua and judges them by the colour seen on each of two walls
 * and by the references that keep each picture loaded. The walls use entries 0 and 1 of the
 * scene's list, so a change of those entries shows in the next frame. Within a test, each
 * expectation builds on the state that the one before it left, so their order matters.
 */
#include "Scenery.h"
#include "client/assets/AssetMgr.h"
#include "client/world/scene/LightmapUtils.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Lightmap::LightmapUtils;

namespace
{
/// Two walls in the dark, one on the left and one on the right.
struct Lightmaps : Scenery
{
    Lightmaps()
    {
        // With sky, sides and ground black, a wall is lit by its lightmap alone. The mesh is 100
        // units wide, so the wall at -100 covers the pixels 50 to 150. Utils, scene, mesh and wall
        // are script globals because later scripts use them.
        Run(R"lua(
            Utils = Quillmark.Lightmap.LightmapUtils
            scene = Engine.SceneLight.Current()
            scene.Sky, scene.Sides, scene.Ground = Engine.Color(0, 0, 0), Engine.Color(0, 0, 0), Engine.Color(0, 0, 0)
            local V = Engine.Vector3
            mesh = Engine.Mesh("wall")
            mesh.Points = { V(-50, -50, 0), V(-50, 50, 0), V(50, 50, 0), V(50, -50, 0) }
            mesh.MoreUvs = { Engine.Vector2(0, 0), Engine.Vector2(0, 1), Engine.Vector2(1, 1), Engine.Vector2(1, 0) }
            mesh:SetTriangles({ 0, 1, 2, 2, 3, 0 })
            function wall(x, index, place)
                local object = Engine.SceneObject("Wall")
                object.Transform.Position = V(x, 0, 0)
                object:Add(Engine.MeshRenderer).Mesh = mesh
                local param = object:Add(Quillmark.Dungeon.LightmapParam)
                param.LightmapIndex = index
                if place then param.LightmapScaleOffset = place end
            end
            wall(-100, 0)
            wall(100, 1))lua");
    }
    ~Lightmaps() override { Run("mesh:Destroy()"); }

    /// Both walls, and how many hold the pictures.
    void Expect(Pixel aLeft, Pixel aRight, int32_t aReds, int32_t aGreens, const std::string &aScript) const
    {
        // The script runs only here; the second wall is read after an empty one.
        EXPECT_EQ(After(aScript, {100, 200}), aLeft) << aScript;
        EXPECT_EQ(After("", {300, 200}), aRight) << aScript;
        EXPECT_EQ(HoldersOf("light/red.png"), aReds) << aScript;
        EXPECT_EQ(HoldersOf("light/green.png"), aGreens) << aScript;
    }
};
}

TEST_F(Lightmaps, LightWhatIsDrawnAndStayLoadedForIt)
{
    Expect(RED, GREEN, 1, 1, "Utils.SetLightmap(0, 'Light/', { 'red.png', 'green.png' }, true)");
    // False appends: the list grows to four, the walls still show the first two, and loading a
    // picture again adds no second holder.
    Expect(RED, GREEN, 1, 1, "Utils:SetLightmap(0, 'Assets/GameResources/Light/', { 'green.png', 'red.png' }, false)");
    Expect(RED, GREEN, 1, 1, "assert(#scene.Lightmaps == 4) Utils.SetLightmap(0, nil, nil, false)");
    Expect(BLACK, BLACK, 0, 0, "Utils.ClearLightmap() Utils.ClearLightmap()");

    // What takes their place leaves them loaded, so that they can come back.
    Expect(GREEN, BLACK, 1, 1, R"lua(
        Utils.SetLightmap(1, "Light/", { "red.png" }, true)
        before = Utils.MergeLightMap(scene.Lightmaps, {})
        Utils.SetLightmap(1, "Light/", { "green.png" }, true))lua");
    // Merging puts the kept { red } behind { green }, so red lands at index 1.
    Expect(GREEN, RED, 1, 1, "scene.Lightmaps = Utils.MergeLightMap(scene.Lightmaps, before)");
    Expect(GREEN, BLACK, 1, 1, "scene.Lightmaps = { scene.Lightmaps[1] }");
    // Green is still in the list and is given back; red had dropped out of it and waits for
    // releaseAssetReference.
    Expect(BLACK, BLACK, 1, 0, "Utils.ClearLightmap()");
    AssetMgr::releaseAssetReference();
    Expect(BLACK, BLACK, 0, 0, "");

    // A scene's own, of a picture that a script has asked for.
    Expect(RED, BLACK, 1, 0, R"lua(
        local own = Engine.Lightmap()
        own.Color = Utils.GetTexture2DFromCache("Light/red.png")
        scene.Lightmaps = { own })lua");
    // Clearing doesn't touch the reference that GetTexture2DFromCache took for the script.
    Expect(BLACK, BLACK, 1, 0, "Utils.ClearLightmap()");
    Expect(BLACK, BLACK, 0, 0, "Utils.releaseAssetReference()");
}

TEST_F(Lightmaps, AreDarkWithoutAPicture)
{
    {
        const ExpectedLine missing("none.png not found");
        const ExpectedLine none("加载失败 Assets/GameResources/Light/none.png failed. err:AssetNotFound");
        const ExpectedLine text("类型转换失败 Assets/GameResources/Light/note.txt failed.");
        Expect(BLACK, BLACK, 0, 0,
               "Utils.SetLightmap(0, 'Light/', { 'none.png', 'note.txt', 'red.png' }, true)"
               "Utils.ClearLightmap()");
        EXPECT_EQ(HoldersOf("light/note.txt"), 0);
    }
    Expect(RED, GREEN, 1, 1, "Utils.SetLightmap(0, 'Light/', { 'red.png', 'green.png' }, true)");
    // The picture is appended at index 2. Scale 0 and offset 0.9 give v = 0.9 all over the wall.
    Run("wall(0, 2, Engine.Vector4(1, 0, 0, 0.9)) Utils.SetLightmap(0, 'Light/', { 'both.png' }, false)");
    EXPECT_EQ(After(""), GREEN) << "the upper half of that picture";
}

TEST_F(Lightmaps, ComeWithNotesOfTheRooms)
{
    // The whole name must be a number that fits 32 bits, or the index is 0.
    for (const auto &[name, number] : {std::pair("12", 12), {"3a", 0}, {"-4", -4}, {"", 0}, {"99999999999", 0}})
        Run("room = Engine.SceneObject('" + std::string(name) + "'):Add(Quillmark.Dungeon.RoomConfig)" +
            "assert(room.MyIndex == " + std::to_string(number) + " and #room.Affects == 0)");
}
