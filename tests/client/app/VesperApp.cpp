/*
 * Drives the app object inside the test's process, frame by frame, with short Lua scripts in the
 * game's place. Begin opens the host with the app, Run lets frames pass, Do runs a script between
 * them, and the scripts report through hear. Heard gives that report and empties it, so a call
 * whose result is dropped just clears what came before. Many of the tests restart or clear the app
 * and check what may and what may not reach the next game.
 */
#include "client/app/VesperApp.h"

#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Material.h"
#include "engine/render/ShaderValues.h"
#include "tests/client/app/Host.h"

using namespace Engine;
using namespace Quillmark::Vesper;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
class UsualHost : public Host
{
protected:
    VesperApp &Begin(const std::string &aFields = {})
    {
        Open("Quillmark.Vesper.VesperApp", aFields);
        return *VesperApp::Instance();
    }
};
}

TEST_F(UsualHost, StartsTheGameAndCallsItEveryFrame)
{
    VesperApp &app = Begin();
    EXPECT_EQ(Heard(), "inittrue l0.5 ");
    Run(2);
    EXPECT_EQ(Heard(), "start u0.5 l0.5 u0.5 l0.5 ");
    // setPosition just notes the place here; the Transform gets it in the next frame, after the
    // scripts.
    Do(R"lua(
        local app = Quillmark.Vesper.VesperApp.Instance
        app.isParallelTransPlaceOn = true
        ParallelTransPlace.setPosition(app.Transform, Engine.Vector3(1, 2, 3)))lua");
    EXPECT_EQ(app.Transform().Position(), Vector3()) << "not before the frame's scripts are done";
    Run(1);
    EXPECT_EQ(app.Transform().Position(), Vector3(1, 2, 3));
    {
        // The replaced hear puts the old one back before it fails, so a single call in the frame
        // goes wrong. The move has to be made all the same.
        const ExpectedLine slip("a slip in update");
        Do(R"lua(
            local before = hear
            function hear() hear = before error("a slip in update") end
            ParallelTransPlace.setPosition(Quillmark.Vesper.VesperApp.Instance.Transform, Engine.Vector3(4, 5, 6)))lua");
        Run(1);
        EXPECT_EQ(app.Transform().Position(), Vector3(4, 5, 6));
    }
    Heard();
    Application::Pause(true);
    Application::Pause(false);
    app.DispatchToLuaString("wind", "west");
    EXPECT_EQ(Heard(), "event_application_onpause0 event_application_resumed0 windwest ");

    std::string steps; // the lines "StartGame <step> start <time>", in their order
    // Cuts the step out of each such line: "StartGame " is 10 characters long, so "StartGame
    // InitLua() start 1..." gives "InitLua()".
    for (const std::string &line : mLines)
        if (line.starts_with("StartGame ") && line.find(" start 1") != line.npos)
            steps += line.substr(10, line.find(" start 1") - 10) + "\n";
    EXPECT_EQ(steps, "VesperApp Awake\nSimpleProfiler.Init()\nAssetMgr.InitOnLaunch()\nInitQMConfig()\n"
                     "VesperApp Start()\nResourceManager.AssetManager.instance.Init()\nAssetStatistics.Init()\n"
                     "InitLua()\nis returns\nNetworkMgr.Instance.Init()\nInitSound()\nInitForEditor()\n");
}

TEST_F(UsualHost, WaitsForThePlatform)
{
    const Folder folder;
    // An empty list of answers to initSDK leaves the app without the platform's word, so the
    // scripts are set up and called each frame but not started.
    Files::Write(folder / "silent.json", R"({ "answers": { "initSDK": [] }, "results": { "getDeviceInfo": {},
        "getDeviceFeature": {}, "callUniversalFunctionWithBack": { "getResolution": {} } } })");
    setenv("VESPER_SDK", (folder / "silent.json").c_str(), 1);
    VesperApp &app = Begin();
    unsetenv("VESPER_SDK");
    Run(1);
    EXPECT_EQ(Heard(), "inittrue l0.5 u0.5 l0.5 ");
    app.RestartGame();
    Run(4);
    EXPECT_EQ(Heard(), "inittrue l0.5 u0.5 l0.5 u0.5 l0.5 ") << "so does the game after it";
    SDK::QuillMarkSDKManager::OnCallBack(1, R"({ "errornu": "0" })");
    Run(1);
    EXPECT_EQ(Heard(), "start u0.5 l0.5 ");

    // Takes effect when Init loads the scripts again. The platform's word arrives between Clear
    // and Init, so it has to be kept until there is a game to hear it.
    mSources["Init.lua"] += "; PlatformWrapper = { onBackCall = function(_, kind, text) hear(kind .. text) end }";
    app.Clear();
    SDK::QuillMarkSDKManager::OnCallBack(42, "paid");
    Run(3);
    app.Init();
    Run(3);
    EXPECT_NE(Heard().find("42paid"), std::string::npos) << "without scripts nobody could hear what the platform tells";
}

TEST_F(UsualHost, RestartsInPlace)
{
    Files::Write(mFolder / "content/Assets/GameResources/oak.mat", R"({ "type": "Engine.Material" })");
    Files::Write(mFolder / "content/Assets/GameResources/Ship.objtpl", R"({ "components": [
        { "type": "Engine.MeshRenderer", "Material": "Assets/GameResources/oak.mat" }] })");
    VesperApp &app = Begin();
    Run(301);
    app.ReleaseMemory(false);
    EXPECT_EQ(app.releaseMemoryTime, 1);

    // Leaves traces that a restart has to deal with: an input field still being edited, whose text
    // is saved when editing ends, a texture and a copied material, a pooled object, shader values
    // and a mesh.
    Do(R"lua(
        local form = Engine.SceneObject("Form")
        local field = form:Add(Engine.InputField)
        field.OnEndEdit:Add(function(text) Engine.Preferences.SetText("name", text) end)
        field.Text = "Ada"
        field:Activate()
        picture, look = Engine.PixelTexture(8, 8), Engine.Material.Copy(Engine.Material.Of())
        oak = ResourceManager.AssetManager.instance:SyncLoadObj_Pool("Ship.objtpl"):Get(Engine.MeshRenderer).Material
        Quillmark.ExRendering.SeaPlane.Instance:StopSeaPlaneAnimation(true)
        Engine.ShaderValues.Global.Floats["_StarIntensity"] = 5
        Quillmark.Framework.GroundMesh.InitGroundMesh(0))lua");
    // These don't keep the objects alive: they are true now and have to be false once the restart
    // has destroyed what they refer to.
    const auto picture = LuaGlobalState::Globals().Get<Ref<Texture>>("picture");
    const auto look = LuaGlobalState::Globals().Get<Ref<Material>>("look");
    const auto oak = LuaGlobalState::Globals().Get<Ref<Material>>("oak");
    EXPECT_TRUE(picture && look && oak);
    Heard();
    Time::Scale = 0;
    // The calls just ask for a restart, which comes with a later frame, so nothing is heard yet
    // and the second call adds nothing. The single "Clear sucess" line at the end proves it.
    app.RestartGame();
    app.RestartGame(); // still one restart
    EXPECT_EQ(Heard(), "");
    Run(3);
    EXPECT_EQ(Heard(), "inittrue start l0.5 u0.5 l0.5 ") << "at its usual speed";
    EXPECT_EQ(Preferences::GetText("name"), "Ada") << "what was being written isn't lost";
    EXPECT_EQ(app.releaseMemoryTime, 0);
    EXPECT_FALSE(SceneObject::Find("groundMesh_0")) << "nobody would take it away any more";
    EXPECT_FALSE(picture || look || oak) << "nor these";
    EXPECT_FALSE(ShaderValues::Global.HasKeyword("STOP_SEA_PLANE_ON")) << "the new game's sea moves";
    EXPECT_FALSE(ShaderValues::Global.Floats.Find("_StarIntensity")) << "and has no sky yet";
    EXPECT_EQ(std::ranges::count(mLines, "Clear sucess"), 1);
}

// A looping sound and a pending callback are both under way when the game restarts; neither may
// live on.
TEST_F(UsualHost, LeavesNoSoundToTheNextGame)
{
    Files::Write(mFolder / "content/Assets/GameResources/settings/soundbanksinfoprofile.asset",
                 R"({ "type": "ScrObjData.SoundBanksInfoProfile" })");
    Files::Write(mFolder / "content/audio/SFX_bank.bank",
                 R"({ "Events": { "Ring": { "Play": ["ring"] }, "Bell": { "Play": ["bell"] } },
                      "Sounds": { "ring": { "Files": ["bell.ogg"], "Loops": true }, "bell": { "Files": ["bell.ogg"] } } })");
    std::filesystem::copy(Source("content/audio/bell.ogg"), mFolder / "content/audio/bell.ogg");
    VesperApp &app = Begin();
    float loudest = 0;
    const Delegate<void(std::span<const Sample>)> listener = [&](std::span<const Sample> aSamples)
    {
        // Begins anew with each mixed block, so loudest is the peak of the latest one and falls to
        // 0 once silence is mixed.
        loudest = 0;
        for (const Sample &sample : aSamples) loudest = std::max(loudest, std::abs(sample.Left));
    };
    // The listener refers to a local variable, so it has to be removed before the test returns.
    SoundEngine::OnMixed += listener;
    Run(2);
    Do(R"lua(
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:InitBankInfo()
        audio:LoadBankAsync("SFX_bank", function() hear("loaded") end)
        audio:EmitAudio("Ring")
        SoundManager.Instance:PlayAudio("Ring")
        SoundManager.Instance:PlayAudioWithCallBack("Bell", nil, { SoundCallbackType.EndOfEvent },
                                                    function() hear("ended") end))lua");
    Run(1);
    // Without sound before the restart, silence after it would prove nothing.
    EXPECT_GT(loudest, 0.01f);
    Heard();
    app.RestartGame();
    Run(8);
    const std::string heard = Heard();
    EXPECT_EQ(heard.find("ended"), heard.npos) << heard;
    EXPECT_EQ(loudest, 0);
    EXPECT_TRUE(SoundEngine::HasEvent("Ring")) << "by the new game's bank";
    SoundEngine::OnMixed -= listener;
}

// A pooled object goes from one user to the next while its old effects are still running.
// Callbacks given for a single use must fall silent, values must be as in the template, and the
// listeners meant for all users stay.
TEST_F(UsualHost, KeepsUsedObjectsForOthersAsTheyWere)
{
    Files::Write(mFolder / "content/Assets/GameResources/oak.mat", R"({ "type": "Engine.Material" })");
    Files::Write(mFolder / "content/Assets/GameResources/Ship.objtpl", R"({ "components": [
        { "type": "Engine.MeshRenderer", "Material": "Assets/GameResources/oak.mat" }, { "type": "Quillmark.Framework.SceneEx.AvatarExtended" },
        { "type": "Quillmark.Framework.SceneEx.EffectExtended", "TimeLength": 3 }, { "type": "Engine.FlatBody", "Spin": 5 },
        { "type": "Engine.Animation" }, { "type": "Quillmark.Framework.UI.AnimPlayer",
            "GroupInfoList": [{ "StateInfoList": [{ "Name": "Die" }] }, { "StateInfoList": [{ "Name": "Burn" }] }] },
        { "type": "Quillmark.UI.TweenPosition", "duration": 3 }, { "type": "TweenValue" }] })");
    Begin();
    Do(R"lua(
        objects = ResourceManager.AssetManager.instance
        function take() return objects:SyncLoadObj_Pool("Ship.objtpl", nil, nil) end
        function vanish() hear("vanished") objects:DestroyObj_Pool(ship) end
        ship = take()
        avatar, way = ship:Get(Quillmark.Framework.SceneEx.AvatarExtended), ship:Get(Quillmark.UI.TweenPosition)
        way:AddOnFinished(function() hear("arrived") end) -- once, for all who will use it
        ship:Get(TweenValue):SetGetter(function() hear("counted") end)

        avatar:AlphaTransitTo(0, 4, vanish)
        ship:Get(Quillmark.Framework.SceneEx.EffectExtended):Play(vanish, true)
        way:SetOneShotOnFinishedEx(vanish)
        way:Play(true, "", true)
        way:CallLater(function() hear("white no more") end, 3))lua");
    Run(2);
    // Reads the global look, so it can be called only after the next script has set it.
    const auto alpha = [] { return LuaGlobalState::Globals().Get<Ref<Material>>("look")->MainColor().a; };
    Do("look = ship:Get(Engine.MeshRenderer).Material");
    EXPECT_LT(alpha(), 0.9f);
    // Four endings now wait to call vanish, which would take the ship from its second user: those
    // of the fade, the effect, the tween and the animation.
    Do(R"lua(
        ship:Get(Quillmark.Framework.UI.AnimPlayer):Play("Die", vanish, true)
        local body = ship:Get(Engine.FlatBody)
        assert(body.Velocity.y < 0)
        objects:DestroyObj_Pool(ship)
        assert(take() == ship)
        assert(body.Velocity.y == 0 and body.Spin == 5)
        ship:Get(TweenValue):Play(true, "", true)
        way:ResetToBeginning()
        way:Play(true, "", true))lua");
    Heard();
    Run(10);
    EXPECT_EQ(alpha(), 1);
    const std::string heard = Heard();
    EXPECT_EQ(heard.find("vanished"), heard.npos) << heard;
    for (const char *word : {"arrived", "counted", "white no more"})
        EXPECT_NE(heard.find(word), heard.npos) << word << " isn't in " << heard;
    Do("assert(ship.Active, 'it has ended as its last user wanted')");

    Do("avatar:AlphaTransitTo(0, 0)");
    Run(1);
    Do("avatar:AlphaTransitTo(1, 4)");
    Run(2);
    EXPECT_LT(alpha(), 0.5f);
    // Given back halfway through appearing, the ship has to be fully visible at once, with no
    // frame in between.
    Do("objects:DestroyObj_Pool(ship) take()");
    EXPECT_EQ(alpha(), 1) << "nobody can see it who doesn't know that it was to appear";

    // pass gives the ship back and takes it again from within its own callback, so whatever told
    // the end has to notice that the object has changed hands, and stop.
    Do(R"lua(
        function pass() hear("passed") objects:DestroyObj_Pool(ship) assert(take() == ship) end
        player, effect = ship:Get(Quillmark.Framework.UI.AnimPlayer), ship:Get(Quillmark.Framework.SceneEx.EffectExtended))lua");
    for (const char *way : {"player:Play('Die', pass) player:Play('Burn', pass)", "effect:Play(pass, true)"})
    {
        Heard();
        Do(way);
        Run(8);
        const std::string told = Heard();
        EXPECT_NE(told.find("passed"), told.npos) << way;
        EXPECT_EQ(told.find("passed"), told.rfind("passed")) << way << ": the next one's end was told, too";
        Do("assert(ship.Active, 'what the last user wanted took the next one away')");
    }
}

TEST_F(UsualHost, RestartsAmidADrag)
{
    const auto touch = [](PointerChange::EKind aKind, float aX)
    {
        // Sends one change of pointer 0 and runs a frame, then gives what the scripts heard of it.
        Input::Tell({aKind, 0, {aX, 9}});
        Run(1);
        return Heard();
    };
    using enum PointerChange::EKind;
    // Set before Begin, which loads the scripts. Listening starts in onInit, so the game after a
    // restart listens as well.
    mSources["Game/LuaApp.lua"] = R"lua(
        local function listen()
            local told = {}
            for _, name in ipairs({ "freeDragBegin", "freeDragMove", "freeDragEnd", "clickDown" }) do
                told[name] = function(_, place) hear(name .. place.x) end
            end
            Quillmark.GD.Lua.LuaInputHelper.RegisterInput(told)
        end
        return { onInit = listen, onDestroy = hear, start = function() end, update = function() end })lua";
    VesperApp &app = Begin();
    EXPECT_EQ(touch(PRESSED, 2), "clickDown2.0 ");
    // The restart is asked for from within the input's own callback, while the finger is still
    // down.
    Do(R"lua(
        Quillmark.GD.Lua.LuaInputHelper.RegisterInput({
            dragMove = function() Quillmark.Vesper.VesperApp.Instance:RestartGame() end }))lua");
    EXPECT_EQ(touch(MOVED, 10), "freeDragBegin2.25 freeDragMove10.0 ");
    Run(4);
    Heard();
    EXPECT_EQ(touch(MOVED, 20), "") << "the new game doesn't know of that finger";
    EXPECT_EQ(touch(RELEASED, 30), "");
    EXPECT_EQ(touch(PRESSED, 2), "clickDown2.0 ");
    EXPECT_EQ(touch(MOVED, 10), "freeDragBegin2.25 freeDragMove10.0 ");
    app.Clear();
    EXPECT_EQ(touch(RELEASED, 10), "");
}

TEST_F(UsualHost, GivesMemoryBackNowAndThen)
{
    VesperApp &app = Begin();
    Run(300);
    Application::LowMemory();
    // 300 frames are still too few for a release; one more, below, lets it happen.
    EXPECT_EQ(app.releaseMemoryTime, 0);
    Do("Engine.Application.OnLowMemory = function() hear('low') end");
    Run(1);
    Heard();
    Application::LowMemory();
    // The scripts hear of both warnings, but the second one releases nothing more.
    Application::LowMemory();
    EXPECT_EQ(app.releaseMemoryTime, 1);
    EXPECT_EQ(Heard(), "low low ");
}

TEST_F(UsualHost, TheSceneSimulatorRunsItsOwnModule)
{
    // The two modules change places, so the usual script answers only under the simulator's name;
    // "simusea" shows that the sceneId has reached it.
    std::swap(mSources["Game/LuaAppPure.lua"], mSources["Game/LuaApp.lua"]);
    Begin(R"(, "isSceneSimulator": true, "sceneId": "sea")");
    EXPECT_EQ(Heard(), "inittrue simusea l0.5 ");
}
