#include "client/app/VesperApp.h"

#include "client/app/Game.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Material.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "support/Console.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Vesper;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// The client, a frame at a time, with an application module that writes down what it is told.
class Host : public testing::Test
{
protected:
    Host()
    {
        mSources["Init.lua"] = "heard = ''; function hear(text) heard = heard .. text .. ' ' end";
        mSources["Game/LuaApp.lua"] = R"lua(return {
            onInit = function(app) hear("init" .. tostring(app == Quillmark.Vesper.VesperApp.Instance)) end,
            onDestroy = function() hear("destroy") end,
            start = function() hear("start") end,
            update = function(seconds) hear("u" .. seconds) end,
            lateUpdate = function(seconds) hear("l" .. seconds) end,
            dispatchToLuaInt = function(event, number) hear(event .. number) end,
            dispatchToLuaString = function(event, text) hear(event .. text) end,
            SceneSimu = function(id) hear("simu" .. id) end })lua";
        Console::OnLine += mListener;
    }
    ~Host() override
    {
        mGame = nullptr;
        Console::OnLine -= mListener;
    }

    /// The first scene, with these fields of the app.
    VesperApp &Begin(const std::string &aFields = {})
    {
        Files::Write(mFolder / "content/Resources/start.scene",
                     R"({ "name": "App", "components": [{ "type": "Quillmark.Vesper.VesperApp")" + aFields + R"(},
                         { "type": "Engine.GestureSystem" }, { "type": "Engine.TapRecogniser" },
                         { "type": "Engine.DragRecogniser" }, { "type": "Engine.DragRecogniser", "FingerCount": 2 },
                         { "type": "Engine.PinchRecogniser" }] })");
        std::filesystem::copy(Source("content/misc"), mFolder / "content/misc",
                              std::filesystem::copy_options::recursive);
        std::filesystem::create_directory(mFolder / "data");
        EXPECT_EQ(RunProgram("pack", {mFolder / "content", mFolder / "package"}).Errors, "");
        Console::Shown = ELine::WARNING;
        mGame = std::make_unique<Game>(Options{.Package = mFolder / "package",
                                               .Data = mFolder / "data",
                                               .Headless = true,
                                               .Width = 32,
                                               .Height = 18,
                                               .Frames = 1});
        LuaGlobalState::LoadLua = [this](const std::string &aPath) -> std::optional<Bytes>
        { return Bytes(mSources[aPath].begin(), mSources[aPath].end()); };
        Run(2);
        return *VesperApp::Instance();
    }
    static void Run(int aFrames)
    {
        for (int i = 0; i < aFrames; ++i) Frame::Run(0.5);
    }
    /// What the scripts were told since the last call.
    static std::string Heard()
    {
        LuaTable globals = LuaGlobalState::Globals();
        const auto heard = globals.Get<std::string>("heard");
        globals.Set("heard", "");
        return heard;
    }

    const Folder mFolder;
    std::map<std::string, std::string> mSources;
    std::vector<std::string> mLines; // of the console

private:
    std::unique_ptr<Game> mGame;
    const Delegate<void(const std::string &, const std::string &, ELine)> mListener =
        [this](const std::string &aText, const std::string &, ELine) { mLines.push_back(aText); };
};
}

TEST_F(Host, StartsTheGameAndCallsItEveryFrame)
{
    VesperApp &app = Begin();
    EXPECT_EQ(Heard(), "inittrue l0.5 ");
    Run(2);
    EXPECT_EQ(Heard(), "start u0.5 l0.5 u0.5 l0.5 ");
    LuaGlobalState::Instance().LuaEnv()->Run(R"lua(
        local app = Quillmark.Vesper.VesperApp.Instance
        app.isParallelTransPlaceOn = true
        ParallelTransPlace.setPosition(app.Transform, Engine.Vector3(1, 2, 3)))lua",
                                             "test");
    EXPECT_EQ(app.Transform().Position(), Vector3()) << "not before the frame's scripts are done";
    Run(1);
    EXPECT_EQ(app.Transform().Position(), Vector3(1, 2, 3));
    Heard();
    Application::Pause(true);
    Application::Pause(false);
    app.DispatchToLuaString("wind", "west");
    EXPECT_EQ(Heard(), "event_application_onpause0 event_application_resumed0 windwest ");

    std::string steps; // the lines "StartGame <step> start <time>", in their order
    for (const std::string &line : mLines)
        if (line.starts_with("StartGame ") && line.find(" start 1") != line.npos)
            steps += line.substr(10, line.find(" start 1") - 10) + "\n";
    EXPECT_EQ(steps, "VesperApp Awake\nSimpleProfiler.Init()\nAssetMgr.InitOnLaunch()\nInitQMConfig()\n"
                     "VesperApp Start()\nResourceManager.AssetManager.instance.Init()\nAssetStatistics.Init()\n"
                     "InitLua()\nis returns\nNetworkMgr.Instance.Init()\nInitSound()\nInitForEditor()\n");
}

TEST_F(Host, WaitsForThePlatform)
{
    const Folder folder;
    Files::Write(folder / "silent.json", "{}");
    setenv("VESPER_SDK", (folder / "silent.json").c_str(), 1);
    VesperApp &app = Begin();
    unsetenv("VESPER_SDK");
    Run(1);
    EXPECT_EQ(Heard(), "inittrue l0.5 u0.5 l0.5 ");
    app.SDKInitializationComplete();
    EXPECT_EQ(Heard(), "start ");

    mSources["Init.lua"] += "; PlatformWrapper = { onBackCall = function(_, kind, text) hear(kind .. text) end }";
    app.Clear();
    SDK::QuillMarkSDKManager::OnCallBack(42, "paid");
    Run(3);
    app.Init();
    Run(3);
    EXPECT_NE(Heard().find("42paid"), std::string::npos) << "without scripts nobody could hear what the platform tells";
}

TEST_F(Host, RestartsInPlace)
{
    VesperApp &app = Begin();
    Run(301);
    app.ReleaseMemory(false);
    EXPECT_EQ(app.releaseMemoryTime, 1);

    LuaGlobalState::Instance().LuaEnv()->Run(R"lua(
        local form = Engine.SceneObject("Form")
        form:Add(Engine.EventSystem)
        local field = form:Add(Engine.InputField)
        field.OnEndEdit:Add(function(text) Engine.Preferences.SetText("name", text) end)
        field.Text = "Ada"
        field:Activate()
        picture, look = Engine.PixelTexture(8, 8), Engine.Material.Copy(Engine.Material.Of())
        Quillmark.ExRendering.SeaPlane.Instance:StopSeaPlaneAnimation(true)
        Engine.ShaderValues.Global.Floats["_StarIntensity"] = 5
        Quillmark.Framework.GroundMesh.InitGroundMesh(0))lua",
                                             "test");
    const auto picture = LuaGlobalState::Globals().Get<Ref<Texture>>("picture");
    const auto look = LuaGlobalState::Globals().Get<Ref<Material>>("look");
    EXPECT_TRUE(picture && look);
    Heard();
    Time::Scale = 0;
    app.RestartGame();
    app.RestartGame(); // still one restart
    EXPECT_EQ(Heard(), "");
    Run(4);
    EXPECT_EQ(Heard(), "inittrue start l0.5 u0.5 l0.5 ") << "at its usual speed";
    EXPECT_EQ(Preferences::GetText("name"), "Ada") << "what was being written isn't lost";
    EXPECT_EQ(app.releaseMemoryTime, 0);
    EXPECT_FALSE(SceneObject::Find("groundMesh_0")) << "nobody would take it away any more";
    EXPECT_FALSE(picture || look) << "nor these";
    EXPECT_FALSE(ShaderValues::Global.HasKeyword("STOP_SEA_PLANE_ON")) << "the new game's sea moves";
    EXPECT_FALSE(ShaderValues::Global.Floats.Find("_StarIntensity")) << "and has no sky yet";
    EXPECT_EQ(std::ranges::count(mLines, "Clear sucess"), 1);
}

TEST_F(Host, LeavesNoSoundToTheNextGame)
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
        loudest = 0;
        for (const Sample &sample : aSamples) loudest = std::max(loudest, std::abs(sample.Left));
    };
    SoundEngine::OnMixed += listener;
    Run(2);
    LuaGlobalState::Instance().LuaEnv()->Run(R"lua(
        local audio = Quillmark.Game.Shared.AudioMgr.Instance
        audio:InitBankInfo()
        audio:LoadBankAsync("SFX_bank", function() hear("loaded") end)
        audio:EmitAudio("Ring")
        SoundManager.Instance:PlayAudio("Ring")
        SoundManager.Instance:PlayAudioWithCallBack("Bell", nil, { SoundCallbackType.EndOfEvent },
                                                    function() hear("ended") end))lua",
                                             "test");
    Run(1);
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

TEST_F(Host, RestartsAmidADrag)
{
    const auto touch = [](PointerChange::EKind aKind, float aX)
    {
        Input::Tell({aKind, 0, {aX, 9}});
        Run(1);
        return Heard();
    };
    using enum PointerChange::EKind;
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
    LuaGlobalState::Instance().LuaEnv()->Run(R"lua(
        Quillmark.GD.Lua.LuaInputHelper.RegisterInput({
            dragMove = function() Quillmark.Vesper.VesperApp.Instance:RestartGame() end }))lua",
                                             "test");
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

TEST_F(Host, GivesMemoryBackNowAndThen)
{
    VesperApp &app = Begin();
    Run(300);
    Application::LowMemory();
    EXPECT_EQ(app.releaseMemoryTime, 0);
    LuaGlobalState::Instance().LuaEnv()->Run("Engine.Application.OnLowMemory = function() hear('low') end", "test");
    Run(1);
    Heard();
    Application::LowMemory();
    Application::LowMemory();
    EXPECT_EQ(app.releaseMemoryTime, 1);
    EXPECT_EQ(Heard(), "low low ");
}

TEST_F(Host, SaysWhatIsWrongWithTheApplicationModule)
{
    const struct
    {
        const char *Source, *Line, *Heard, *Hint = nullptr;
    } cases[] = {
        {"return 1, 2", "The App Lua Source File[Game/LuaApp.lua] has something error ?", "", "must return one table"},
        {"return 1", "The App Lua Source File[Game/LuaApp.lua] return value has something error ?", ""},
        {"return { start = function() hear 'start' end, update = function() end, onInit = hear }",
         "The App Lua Source File[{0}] function has something error ?", "start ", "onInit, onDestroy and start"},
        {"return { start = function() end, onDestroy = hear, onInit = function() hear 'init' end }",
         "LuaApp must have function '{0}' !", "init "},
        {"return { start = function() hear 'start' end, onDestroy = hear, update = hear, "
         "onInit = function() error 'no wind' end }",
         "Game/LuaApp.lua:1: no wind", "start 0.5 0.5 "},
    };
    VesperApp &app = Begin();
    const auto restart = [&]
    {
        app.RestartGame();
        Run(5);
    };
    for (const auto &[source, line, heard, hint] : cases)
    {
        mSources["Game/LuaApp.lua"] = source;
        const ExpectedLine expected(line);
        std::optional<ExpectedLine> hinted;
        if (hint) hinted.emplace(hint);
        restart();
        EXPECT_EQ(Heard(), heard) << source;
    }

    mSources["Init.lua"] = "Quillmark.Vesper.VesperApp.Instance:Clear()"; // so there is nothing to run the module in
    const ExpectedLine expected(cases[0].Line);
    restart();
}

TEST_F(Host, TheSceneSimulatorRunsItsOwnModule)
{
    std::swap(mSources["Game/LuaAppPure.lua"], mSources["Game/LuaApp.lua"]);
    Begin(R"(, "isSceneSimulator": true, "sceneId": "sea")");
    EXPECT_EQ(Heard(), "inittrue simusea l0.5 ");
}
