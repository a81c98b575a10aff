#include "client/app/VesperApp.h"

#include "client/app/Neighbours.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Console.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Vesper;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// The app host with an application module that writes down what it is told.
class Host : public testing::Test
{
protected:
    Host()
    {
        LuaGlobalState::LoadLua = [this](const std::string &aPath) -> std::optional<Bytes>
        { return Bytes(mSources[aPath].begin(), mSources[aPath].end()); };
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
        Scene::EndAll();
        LuaGlobalState::Instance().Destroy();
        Console::OnLine -= mListener;
        Neighbours::InitSDK = nullptr;
        Neighbours::TickSDK = nullptr;
        Neighbours::ResetAssets = nullptr;
        Neighbours::InitNetwork = nullptr;
        Neighbours::ShutdownNetwork = nullptr;
    }

    VesperApp &Begin()
    {
        auto *app = SceneObject::Make("App")->Add<VesperApp>();
        Run(2);
        return *app;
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

    std::map<std::string, std::string> mSources;
    std::vector<std::string> mLines; // of the console

private:
    const Delegate<void(const std::string &, const std::string &, ELine)> mListener =
        [this](const std::string &aText, const std::string &, ELine) { mLines.push_back(aText); };
};
}

TEST_F(Host, StartsTheGameAndCallsItEveryFrame)
{
    VesperApp &app = Begin();
    EXPECT_EQ(Heard(), "inittrue start l0.5 ");
    Run(1);
    EXPECT_EQ(Heard(), "u0.5 l0.5 ");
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
    int32_t ticks = 0;
    Neighbours::InitSDK = [] {};
    Neighbours::TickSDK = [&] { ++ticks; };
    VesperApp &app = Begin();
    Run(1);
    EXPECT_EQ(Heard(), "inittrue l0.5 u0.5 l0.5 ");
    EXPECT_EQ(ticks, 1);
    app.SDKInitializationComplete();
    EXPECT_EQ(Heard(), "start ");

    app.Clear();
    Run(3);
    EXPECT_EQ(ticks, 1) << "without scripts nobody could hear what the platform tells";
}

TEST_F(Host, RestartsInPlace)
{
    VesperApp &app = Begin();
    Run(301);
    app.ReleaseMemory(false);
    EXPECT_EQ(app.releaseMemoryTime, 1);

    Delegate<void()> loadsEnded;
    Neighbours::ResetAssets = [&](const Delegate<void()> &aDone) { loadsEnded = aDone; };
    Heard();
    app.RestartGame();
    app.RestartGame(); // still one restart
    Run(2);
    EXPECT_EQ(Heard(), "u0.5 l0.5 u0.5 l0.5 ") << "the old game runs on until all loads have ended";
    loadsEnded();
    EXPECT_EQ(LuaGlobalState::Instance().LuaEnv(), nullptr);
    Run(2);
    EXPECT_EQ(Heard(), "inittrue start l0.5 u0.5 l0.5 ");
    EXPECT_EQ(app.releaseMemoryTime, 0);
    EXPECT_EQ(std::ranges::count(mLines, "Clear sucess"), 1);

    const ExpectedLine line("Clear: no cable");
    Neighbours::ShutdownNetwork = [] { throw std::runtime_error("no cable"); };
    app.RestartGame();
    Run(2);
    loadsEnded();
    Run(1);
    EXPECT_EQ(Heard(), "inittrue start l0.5 ") << "whatever fails at the old game's end";
}

TEST_F(Host, GivesMemoryBackNowAndThen)
{
    VesperApp &app = Begin();
    Run(300);
    Application::LowMemory();
    EXPECT_EQ(app.releaseMemoryTime, 0);
    Run(1);
    Application::LowMemory();
    Application::LowMemory();
    EXPECT_EQ(app.releaseMemoryTime, 1);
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
         "Game/LuaApp.lua:1: no wind", "start "},
    };
    for (const auto &[source, line, heard, hint] : cases)
    {
        mSources["Game/LuaApp.lua"] = source;
        const ExpectedLine expected(line);
        std::optional<ExpectedLine> hinted;
        if (hint) hinted.emplace(hint);
        const Ref<VesperApp> app = &Begin();
        EXPECT_EQ(Heard(), heard) << source;
        DestroyNow(&app->Owner());
        Run(1);
    }

    mSources["Init.lua"] = "Quillmark.Vesper.VesperApp.Instance:Clear()"; // so there is nothing to run the module in
    const ExpectedLine expected(cases[0].Line);
    Begin();
    Run(1);
}

TEST_F(Host, AFailingStepDoesNotStopTheStart)
{
    const ExpectedLine line("NetworkMgr.Instance.Init(): no cable");
    Neighbours::InitNetwork = [] { throw std::runtime_error("no cable"); };
    Begin();
    Run(1);
    EXPECT_EQ(Heard(), "inittrue start l0.5 u0.5 l0.5 ");
}

TEST_F(Host, TheSceneSimulatorRunsItsOwnModule)
{
    std::swap(mSources["Game/LuaAppPure.lua"], mSources["Game/LuaApp.lua"]);
    SceneObject *pattern = SceneObject::MakeTemplate("App");
    auto *app = pattern->Add<VesperApp>();
    app->isSceneSimulator = true;
    app->sceneId = "sea";
    SceneObject::Copy(*pattern);
    Run(2);
    EXPECT_EQ(Heard(), "inittrue simusea start l0.5 ");
    DestroyNow(pattern);
}
