/*
 * Checks from Lua the tools that scripts use for ray casts, trigger colliders, pictures and facts
 * about the device. The fixture keeps one Lua environment per test and puts two shorthand tables
 * into its globals, which the scripts passed to Run build on. Most checks are asserts inside those
 * scripts; trigger events are gathered in a global string while C++ moves the ship and runs
 * frames. Reports on the console are awaited with ExpectedLine around the calls that cause them.
 */
#include "client/objects/CombineTextureHelper.h"
#include "client/objects/Utils.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark;
using Tools::CombineTexture::CombineTextureHelper;

namespace
{
/// What scripts call on things in the world.
class ScriptTools : public testing::Test
{
protected:
    ScriptTools()
    {
        mLua.Run("Instance, Wrap = Quillmark.Game.Instance, Quillmark.Game.Shared.EngineOverrideFuncWrap", "begin");
    }
    // This body runs before mLua is destroyed, so the scene ends while the Lua state that its
    // listeners belong to still exists.
    ~ScriptTools() override { Application::End(); }

    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }

    LuaEnvironment mLua;
};
}

TEST_F(ScriptTools, SendRaysToOneLayer)
{
    for (int32_t layer = 0; layer < 3; ++layer)
    {
        SceneObject *wall = SceneObject::Make("wall " + std::to_string(layer));
        // The boxes are 1 deep, so their front faces are at 10, 11 and 12, one behind the other.
        wall->Transform().SetPosition({0, 0, 10.5f + float(layer)});
        wall->SetLayer(layer);
        wall->Add<BoxCollider>();
    }
    // Each ray must pass the walls of other layers and stop at its own, and a reach shorter by 0.5
    // must find nothing. Layer 33 wraps round to 1, and -1 ends at that wall too. The direction
    // has length 3, yet distances come out in world units.
    Run(R"lua(
        local from, way = Engine.Vector3(0, 0, 0), Engine.Vector3(0, 0, 3)
        for layer, distance in pairs({ [0] = 10, [1] = 11, [2] = 12, [33] = 11, [-1] = 11 }) do
            local found, hit = Wrap.PhysicsRaycast(from, way, 100, layer)
            assert(found and hit.Distance == distance and hit.Point.z == distance, layer)
            found, hit = Wrap.PhysicsRaycast(Engine.Ray(from, way), distance - 0.5, layer)
            assert(not found and hit.Collider == nil, layer)
        end
        local found, hit = Wrap.PhysicsRaycast(from, way, 100, 1)
        assert(hit.Collider.Owner.Name == "wall 1")
    )lua");
}

TEST_F(ScriptTools, HearWhoComesIntoTriggers)
{
    // The strait covers x from 9 to 11 and y from -4 to 4. The ship has a circle, on which the
    // size of 50 has no effect; otherwise it would touch the strait from the start. The first
    // listener raises an error and must not keep the next from hearing.
    Run(R"lua(
        local Tools = Instance.SpriteColliderTools
        strait, ship = Engine.SceneObject("Strait"), Engine.SceneObject("Ship")
        Tools.AddCollider2D(strait, true, 1)
        Tools.SetColliderSize(strait, Engine.Vector2(2, 8))
        Tools.SetColliderOffset(strait, Engine.Vector2(10, 0))
        Tools.AddCollider2D(ship, false, 4)
        Tools.SetColliderSize(ship, Engine.Vector2(50, 50)) -- circles have another size
        Tools.AddRigibody2D(ship)

        heard = ""
        listener = strait:Add(Instance.SpriteTriggerListener)
        function comes(name) heard = heard .. "+" .. name end
        function goes(name) heard = heard .. "-" .. name end
        listener:AddTriggerEntListener(function() error("deaf") end)
        listener:AddTriggerEntListener(comes)
        listener:AddTriggerExitListener(goes)
    )lua");
    const auto sail = [&](int aTo, const char *aHeard)
    {
        Run("ship.Transform.Position = Engine.Vector3(" + std::to_string(aTo) + ", 3, 0)");
        // Several frames, so that the physics gets to notice the move before the log is read.
        for (int i = 0; i < 3; ++i) Frame::Run(0.02);
        EXPECT_EQ(mLua.Globals().Get<std::string>("heard"), aHeard) << aTo;
        Run("heard = ''");
    };
    const ExpectedLine line("deaf");
    sail(8, "");
    sail(9, "+Ship");
    sail(0, "-Ship");
    // The second removal names a function that was added for entering, not for leaving, and so
    // changes nothing: goes still hears the ship leave, while entering is now silent.
    Run("listener:RemoveTriggerEntListener(comes); listener:RemoveTriggerExitListener(comes)");
    sail(10, "");
    sail(20, "-Ship");
}

TEST_F(ScriptTools, WarnWithoutAnObject)
{
    // A missing object or an unknown collider type is reported on the console; the script goes on
    // without an error.
    const std::pair<const char *, const char *> calls[] = {
        {"AddCollider2D(nil, true, 1)", "AddCollider2D Err! Object is null"},
        {"SetColliderSize(nil, Engine.Vector2())", "SetColliderSize Err! Object is null"},
        {"SetColliderOffset(nil, Engine.Vector2())", "SetColliderOffset Err! Object is null"},
        {"AddRigibody2D(nil)", "AddRigibody2D Err! Object is null"},
        {"AddCollider2D(Engine.SceneObject(), true, 6)", "no collider type 6"}};
    for (const auto &[call, text] : calls)
    {
        const ExpectedLine line(text);
        Run(std::string("Instance.SpriteColliderTools.") + call);
    }
}

TEST_F(ScriptTools, PutPicturesTogether)
{
    const Folder folder;
    // Joining an empty name leaves a separator at the end, so the script can append names
    // directly.
    mLua.Globals().Set("folder", (folder / "").string());
    // The 2 x 2 face is centred on the 5 x 4 frame, at (1, 1). Bytes 29 to 36 are the pixels (2,
    // 1) and (3, 1). In the first, red of alpha 0.2 lies over blue: 255 * 0.2 = 51 red, 255 * 0.8
    // = 204 blue, and alpha 0.2 * 0.2 + 0.8 = 0.84, or 214. The flips are told apart by where the
    // one opaque red pixel ends up. A file that does not exist gives a clear picture, not nil.
    Run(R"lua(
        local Combine = Quillmark.Tools.CombineTexture
        local Helper, Flip = Combine.CombineTextureHelper, Combine.CombineTextureDefine.TextureFlipType
        local red, blue, clear = Engine.Color(1, 0, 0), Engine.Color(0, 0, 1), Engine.Color(0, 0, 0, 0)
        local frame, face = Engine.PixelTexture(5, 4), Engine.PixelTexture(2, 2)
        frame.Pixels = string.rep("\0\0\255\255", 20)
        face:SetPixel(0, 0, red)
        face:SetPixel(1, 0, Engine.Color(1, 0, 0, 0.2))

        local portrait = Helper.CombineTexture(frame, face)
        assert(portrait:PixelAt(1, 1) == red and portrait:PixelAt(0, 1) == blue and portrait:PixelAt(1, 2) == blue)
        assert(portrait.Pixels:sub(29, 36) == "\51\0\204\214" .. "\0\0\255\255") -- the next two

        Helper.SaveTexture(face, folder .. "faces", "captain")
        for flip, at in pairs({ Normal = { 0, 0 }, Horizontal = { 1, 0 }, Vertical = { 0, 1 },
                                HorizontalVertical = { 1, 1 } }) do
            local turned = Helper.LoadTextureWithFlipType(folder .. "faces/captain.png", Flip[flip])
            for x = 0, 1 do
                for y = 0, 1 do
                    assert((turned:PixelAt(x, y) == red) == (x == at[1] and y == at[2]), flip)
                end
            end
        end
        assert(Helper.FlipHorizontalTexture(face):PixelAt(1, 0) == red)
        assert(Helper.FlipVeticalTexture(face):PixelAt(0, 1) == red)
        assert(Helper.GetFlipTextureName("face", Flip.Vertical) == "face_2")
        assert(Helper.LoadTexture(folder .. "nobody.png"):PixelAt(0, 0) == clear)
    )lua");
    {
        // The second picture is 5 high and does not fit into a height of 4, so nil comes back.
        const ExpectedLine line("size not match");
        Run("assert(not Quillmark.Tools.CombineTexture.CombineTextureHelper.CombineTexture("
            "Engine.PixelTexture(5, 4), Engine.PixelTexture(2, 5)))");
    }
    {
        const ExpectedLine line("a picture can't be 4097 x 1 pixels large");
        Run("local Helper = Quillmark.Tools.CombineTexture.CombineTextureHelper "
            "Helper.SaveTexture(Engine.PixelTexture(4097, 1), folder .. 'faces', 'wide') "
            "Helper.LoadTexture(folder .. 'faces/wide.png')");
    }
    const ExpectedLine line("can't be saved as");
    // The third name passes through two rounds of escaping, C++ and then Lua, and arrives as a\b.
    // Names with either kind of slash are refused, as they could lead out of the given folder.
    for (const char *name : {"../captain", "a/b", "a\\\\b"})
        Run("Quillmark.Tools.CombineTexture.CombineTextureHelper.SaveTexture(Engine.PixelTexture(1, 1), folder .. "
            "'/x', '" +
            std::string(name) + "')");
    // The refusal comes before the target folder is created.
    EXPECT_FALSE(std::filesystem::exists(folder / "x"));
}

TEST_F(ScriptTools, KnowTheDevice)
{
    Run(R"lua(
        local Utils = Quillmark.Framework.Utils
        assert(Utils.GetTime():match("^%d%d%d%d%-%d%d%-%d%d %d%d:%d%d$") and Utils.GetTime():sub(1, 4) == Utils.GetYear())
        assert(#Utils.GetComputerName() > 0)
        local address = Utils.GetInternalIP()
        assert(address == "" or address:match("^%d+%.%d+%.%d+%.%d+$") and address ~= "127.0.0.1")
    )lua");
    std::vector<std::string> crew{"a", "b", "c"};
    // The last element moves into the gap, so removing index 0 of a, b, c leaves c, b: the order
    // is not kept. The same list is used up round by round until it is empty.
    for (const auto &left : std::vector<std::vector<std::string>>{{"c", "b"}, {"b"}, {}})
    {
        Framework::Utils::RemoveAtLast(crew, 0);
        EXPECT_EQ(crew, left);
    }
}
