/*
 * Tests two things scripts use in a scene: a mask that covers the whole picture, and objects that
 * follow the camera at rates of their own. The mask test is one long chain, where each script
 * changes masks left by the earlier ones and a single pixel tells which is on top. The layer test
 * needs no picture and checks positions and angles in Lua.
 */
#include "Scenery.h"
#include "client/assets/AssetMgr.h"

using namespace Engine;

TEST_F(Scenery, IsCoveredByItsMasks)
{
    AddSprite({}, WHITE, 400);
    // The object stays inactive until the mask has its material and colour, so both are there when
    // it is switched on.
    Run(R"lua(
        Assets = Quillmark.Framework.AssetManager.AssetMgr
        function cover(color)
            local object = Engine.SceneObject("Mask")
            object.Active = false
            object.Transform.Position = Engine.Vector3(0, 0, -3000)
            local mask = object:Add(Quillmark.Public.ScreenMasking)
            mask.mMaterialTemplete = Assets.GetAssetMaterial("Mask/mask.mat")
            mask:SetColor(color)
            object.Active = true
            return mask
        end)lua");
    EXPECT_EQ(After("blue = cover(Engine.Color(0, 0, 1))"), BLUE);
    for (const Vector2 corner : {Vector2(0, 0), {399, 0}, {0, 399}, {399, 399}}) EXPECT_EQ(After("", corner), BLUE);
    EXPECT_EQ(After("red = cover(Engine.Color(1, 0, 0)) red.RenderQueue = blue.RenderQueue + 1"), RED);
    // Both masks share one mesh; the render queue alone decides here which of them is on top.
    EXPECT_EQ(After("assert(red.mMeshRenderer.Mesh == blue.mMeshRenderer.Mesh) red.RenderQueue = 3500"), BLUE);
    EXPECT_EQ(After("blue:SetColor(Engine.Color(1, 1, 1, 0))"), RED) << "one sees through it";

    // The picture as it stands, in the mask's colour.
    Run("red:SetTexture(Assets.GetAssetTexture('Light/both.png')) red:SetColor(Engine.Color(1, 1, 1))");
    EXPECT_EQ(After("", {200, 50}), RED);
    EXPECT_EQ(After("", {200, 350}), GREEN);
    // The texture's colour is multiplied by the mask's, so green under magenta leaves black.
    EXPECT_EQ(After("red:SetColor(Engine.Color(1, 0, 1))", {200, 350}), BLACK);
    EXPECT_EQ(After("red:SetTexture(nil)", {200, 350}), Pixel(255, 0, 255, 255));

    EXPECT_EQ(After("red.RenderQueue = 1000 Engine.Camera.Main().FieldOfView = 60"), WHITE) << "behind the sprite";
    EXPECT_EQ(After("Engine.Camera.Main().FieldOfView = 0 red.RenderQueue = 4000"), Pixel(255, 0, 255, 255));
    EXPECT_EQ(After("red:Destroy()"), WHITE) << "its renderer shows nothing by itself";
    // The copy has to cover the picture without help from the original, which is destroyed in the
    // same script.
    EXPECT_EQ(
        After("blue:SetColor(Engine.Color(0, 0, 1)) copy = Engine.SceneObject.Copy(blue.Owner) blue.Owner:Destroy()"),
        BLUE);
    EXPECT_EQ(After("copy:Destroy()"), WHITE);
}

TEST_F(Scenery, MovesInLayersWithTheCamera)
{
    // Each step adds the movement times its rate: x gains 2 * 0.5 = 1, y gains 1 * 2 = 2, and z
    // stays because its rate is 0. The tree stands at 30 degrees after both steps, so its turn
    // does not add up as the movement does. `late` became a child after the component was added
    // and is not turned.
    Run(R"lua(
        object = Engine.SceneObject("Hills")
        object.Transform.Position = Engine.Vector3(1, 1, 1)
        tree = Engine.SceneObject("Tree", object.Transform).Transform
        tree.Angles = Engine.Vector3(0, 10, 0)
        late = Engine.SceneObject("Late").Transform
        layer = object:Add(Quillmark.Public.SceneLayeredObject)
        late:SetParent(object.Transform)
        layer.mMoveRateX, layer.mMoveRateY, layer.mMoveRateZ, layer.mRotateRate = 0.5, 2, 0, 10
        for step = 1, 2 do
            layer:UpdatePosition(Engine.Vector3(2, 1, 9))
            assert(object.Transform.Position == Engine.Vector3(1 + step, 1 + 2 * step, 1))
            assert(math.abs(tree.Angles.y - 30) < 0.001 and late.Angles.y == 0)
        end)lua");
}
