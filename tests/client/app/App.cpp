/*
 * Tests Quillmark.Public.App and its ways to begin a game anew. The sample game is played on a
 * copy of its content changed for this host, once against a stored picture and once by a player
 * who clicks through two resets. The other tests use a small script module, whose hear and print
 * calls show which of its functions ran and how often. They ask for a reset in Lua, let six frames
 * pass and then look at what was told and which hosts are left.
 */
#include "client/app/App.h"

#include "engine/assets/AssetBundle.h"
#include "engine/audio/SoundEngine.h"
#include "engine/scene/Scene.h"
#include "tests/client/app/Host.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/engine/render/StoredPicture.h"

#include <thread>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Game::App;
using Quillmark::Vesper::AppHost;

namespace
{
class OlderHost : public Host
{
protected:
    // What goes through hear is read by Heard(), and what is printed lands in mLines, so a test
    // can check the order of the one and count the other.
    OlderHost()
    {
        mSources["Game/LuaApp.lua"] = R"lua(return {
            onInit = function(app) hear("init") end, onDestroy = function() print("destroyed") end,
            start = function() hear("start") print("begun") end, update = function() end,
            quit = function() print("quit") end })lua";
    }
    App &Begin()
    {
        Open("Quillmark.Public.App");
        Run(2);
        // Empties what the first start has told, so that a test hears its own resets alone.
        Heard();
        return *App::Instance();
    }
};

std::string SampleOfOlderHost()
{
    // Static, so the changed copy is made once and serves each later test of this process.
    static const Folder folder;
    if (std::filesystem::exists(folder / "content")) return folder / "content";
    std::filesystem::copy(Source("content"), folder / "content", std::filesystem::copy_options::recursive);
    TakeOlderHost(folder / "content");
    return folder / "content";
}

class SampleOnOlderHost : public SampleGame
{
protected:
    SampleOnOlderHost() : SampleGame("older-host", SampleOfOlderHost()) {}
};
}

TEST_F(SampleOnOlderHost, LooksLikeItsPicture)
{
    RunProgram("vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless", "--frames", "60",
                          "--picture", mFolder / "last.png"});
    ExpectStored(Picture::Read(Files::Read(mFolder / "last.png"), "last.png"), "docs/sample.png");
}

TEST_F(SampleOnOlderHost, IsPlayedAgainAfterEachReset)
{
    const auto reset = [](void (App::*aReset)())
    {
        // Looks up the instance when the step runs, not when it is made, because a reset puts
        // another host in its place.
        return [=]
        {
            (App::Instance()->*aReset)();
            return true;
        };
    };
    // Asked before each reset and after the first, so the sounds too have to be there again in the
    // next game.
    const auto isHeard = [] { return SoundEngine::HasEvent("UI_Tap"); };
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        isHeard,
        Player::Wait(30),
        reset(&App::ResetToLaunch),
        Player::Wait(10),
        Player::Click("Main/LoginPage/Panel/Sail"), // she is remembered
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        isHeard,
        Player::Wait(30),
        reset(&App::ResetToEmpty),
        Player::Wait(10),
        Player::Click("Main/LoginPage/Panel/Sail"),
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        [] { return Application::Quit(), true; },
    });
    Play(1200);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(OlderHost, RestartsOnceAndLeavesOneHost)
{
    Begin();
    // Doesn't keep the host alive: it turns false once the host is destroyed, which is checked
    // below.
    Ref<App> before = App::Instance();
    for (const char *reset : {"app:ResetToLaunchDelayed()", "app:ResetToLaunch()", "app:ResetToEmpty()",
                              "Engine.AssetBundle.LoadScene('Resources/start.scene')"})
    {
        // Asks twice in one script while input is locked. The second call must neither begin
        // another game nor fail on a host that is about to go.
        Do("app = Quillmark.Public.App.Instance; app:LockInput(true);" + std::string(reset) + ";" + reset);
        Run(6);
        EXPECT_EQ(Heard(), "init start ") << reset;
        EXPECT_EQ(std::ranges::count(mLines, "destroyed"), 1) << reset;
        EXPECT_FALSE(before) << reset;
        EXPECT_EQ(FindAll(ClassOf<AppHost>()).size(), 1u) << reset;
        EXPECT_TRUE(EventSystem::Current()) << reset << ": the next game isn't locked";
        before = App::Instance();
        mLines.clear();
    }
    // mLines was cleared after the last round, so the counts below are those of the end alone.
    End();
    EXPECT_EQ(std::ranges::count(mLines, "quit"), 1);
    EXPECT_EQ(std::ranges::count(mLines, "destroyed"), 1);
}

TEST_F(OlderHost, RestartsInASceneWithoutAHost)
{
    // The scene that a reset loads brings no host here, so the next game needs one from elsewhere.
    mReset = R"({ "name": "Reset" })";
    Begin();
    // The second round begins with the host that the first has left, and the third with one that
    // was told to persist.
    for (const std::string before : {"", "", "app.Owner:Persist()"})
    {
        mLines.clear();
        Do("app = Quillmark.Public.App.Instance " + before + " app:ResetToLaunch() app:ResetToLaunchDelayed()");
        Run(6);
        EXPECT_EQ(Heard(), "init start ") << before;
        EXPECT_EQ(std::ranges::count(mLines, "begun"), 1) << before;
        EXPECT_EQ(FindAll(ClassOf<AppHost>()).size(), 1u) << before;
    }
    mLines.clear();
    // Here no game follows by itself: the Lua environment stays away until a scene with a host is
    // loaded.
    Do("Quillmark.Public.App.Instance:ResetToEmpty()");
    Run(6);
    EXPECT_EQ(std::ranges::count(mLines, "destroyed"), 1);
    EXPECT_FALSE(LuaGlobalState::Instance().LuaEnv());
    AssetBundle::LoadScene("Resources/start.scene");
    Run(6);
    EXPECT_EQ(Heard(), "init start ") << "this scene brings a host";
}

TEST_F(OlderHost, RunsAsFastAsTheScriptsOfTheLastGameWanted)
{
    Begin();
    EXPECT_EQ(Time::TargetFrameRate, 60);
    // The configuration has to be in place before the reset, as the next game takes its frame rate
    // from it.
    Do(R"lua(local config = Quillmark.Framework.Config
        config.AppConfig.Instance.StartConf = config.StartConfig()
        config.AppConfig.Instance.StartConf.TargetFramerate = 30
        Quillmark.Public.App.Instance:ResetToLaunch())lua");
    Run(6);
    EXPECT_EQ(Time::TargetFrameRate, 30);
    // The instance outlives the game, so a later test could otherwise still find the 30.
    Do("Quillmark.Framework.Config.AppConfig.Instance.StartConf = nil");
}

TEST_F(OlderHost, SaysWhyTheProgramEnds)
{
    Begin();
    // An exception that leaves a thread's function ends the program, and no caller can catch it.
    const auto fail = [] { std::thread([] { throw std::out_of_range("no such island"); }).join(); };
    EXPECT_DEATH(fail(), "Unhandled exception from: another thread:\nException Begin\n.*\n.Type.:out_of_range\n"
                         ".Message.:no such island\n");
    // The death happens in a child process, so its log is read from the disk. The first and last
    // find agree if the line is there just once.
    const std::string log = Files::ReadText(mFolder / "data/Log/game.log"), line = "[Fatal]Unhandled exception";
    EXPECT_NE(log.find(line), log.npos);
    EXPECT_EQ(log.find(line), log.rfind(line));
    EXPECT_EQ(App::GetExceptionMsg(nullptr), "null exception.");
}
