/*
 * Lets Lua scripts start, pause, stop and destroy films through the video manager, and compares
 * what their callbacks hear. The scripts share their globals from one Do() to the next: play()
 * adds "over " to news at an end and "kind/fault " at an event of the player, and Do("return
 * news") brings the text back. RunFrames() advances the engine first and the manager after it. The
 * Lua state, the managers and the scene hook belong to the whole process, so the fixture sets them
 * up and takes them down around each test.
 */
#include "client/video/VideoPlayManager.h"

#include "client/assets/instances/AssetManager.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/client/assets/Shop.h"
#include "tests/engine/video/Film.h"
#include "tests/support/Console.h"

#include <list>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::GD::Video::VideoPlayManager;

namespace
{
/// Scripts that play the films of a package.
class VideoPlay : public Shop
{
protected:
    VideoPlay()
    {
        const auto make = [&](const Film &aFilm, const std::string &aName)
        {
            aFilm.Write(mFolder / aName);
            return Files::ReadText(mFolder / aName);
        };
        const std::string cut = make({.Width = 320, .Height = 240, .Seconds = 4}, "cut.mkv");
        const std::string player = "MediaPlayer/MediaPlayer.prefab";
        // Besides a whole film there is one that keeps the first 3/8 of its bytes, which begins to
        // play and then fails, and a text that can't even be opened as a film.
        Pack({{"movie/film.mp4", make({}, "film.mp4")},
              {"movie/cut.mkv", cut.substr(0, cut.size() * 3 / 8)},
              {"movie/text.mp4", "Ahoy!"},
              {player, Files::ReadText(Source("content/Assets/GameResources/" + player))}});
        std::filesystem::copy(mFolder / "film.mp4", mFolder / "outside.mp4");
        Begin();
        Scene::OnLeave = [] { VideoPlayManager::GetInstance()->LeaveScene(); };
        // Init.lua is answered with no bytes, so the state starts without scripts of the game.
        LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
        LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
        Do(R"(
            manager = Quillmark.GD.Video.VideoPlayManager.GetInstance()
            news = ""
            function play(file, done)
                return manager:InitAndPlay(file, function() news = news .. "over " if done then done() end end,
                    function(player, kind, fault) news = news .. kind .. "/" .. fault .. " " end)
            end)");
    }
    ~VideoPlay() override
    {
        // The hook goes first, because it calls the manager that is destroyed below.
        Scene::OnLeave = nullptr;
        LuaGlobalState::Instance().Destroy();
        ResourceManager::AssetManager::DestroyInstance();
        VideoPlayManager::DestroyInstance();
    }

    static std::string Do(const std::string &aScript)
    {
        const std::vector<Value> results = LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
        // A script that returns nothing gives an empty text, and a nil is expected to look the
        // same in the tests below.
        return results.empty() ? "" : results.front().ToText();
    }
    static void RunFrames(int aCount)
    {
        for (int i = 0; i < aCount; ++i)
        {
            Frame::Run(0.05);
            // The manager is driven by hand here, once after each frame.
            VideoPlayManager::GetInstance()->Update();
        }
    }
};
}

TEST_F(VideoPlay, TellsScriptsOfEachEndOnce)
{
    struct Case
    {
        std::string File, News, Fault;
    };
    // A failure is told like an end: "over " comes first, then 4 with the fault, and neither comes
    // twice.
    for (const auto &[file, news, fault] : {Case{"film.mp4", "0/0 1/0 over 4/0 ", ""},
                                            {"cut.mkv", "0/0 1/0 over 4/200 ", "DecodeFailed"},
                                            {"text.mp4", "over 4/100 ", "LoadFailed"},
                                            {"gone.mp4", "over 4/100 ", "LoadFailed"},
                                            {"../outside.mp4", "over 4/100 ", "LoadFailed"}}) // which is there
    {
        SCOPED_TRACE(file);
        // A list builds its entries in place and never moves them, as a growing vector would.
        std::list<ExpectedLine> lines;
        if (!fault.empty())
        {
            lines.emplace_back("PlayMediaError, EventType:Failed, ErrorCode:" + fault + ", Path:");
            lines.emplace_back("can't play");
        }
        // The text is found but can't be read as a film, so this line is due just for the two
        // paths that lead to nothing in the package.
        if (file.find("text") == file.npos && fault == "LoadFailed") lines.emplace_back("Not Found File movie:");
        Do("news = '' process = play('" + file + "')");
        // 100 frames of 0.05 s are 5 s, more than the longest film of 4 s.
        RunFrames(100);
        EXPECT_EQ(Do("return news"), news);
        Do("manager:Destroy(process)");
    }
}

TEST_F(VideoPlay, EndsWhatScriptsHaveBegun)
{
    EXPECT_EQ(Do("return manager.GetBgmVolumeRate()"), "1");
    Preferences::SetFloat("Music_Bus_Volume", 35);
    EXPECT_EQ(Do("first = play('film.mp4') return ('%.2f'):format(first:GetMediaPlayer().Volume)"), "0.35");
    // Destroys its own process twice from within its end and then plays it again. None of this may
    // add news, and the 4/0 that follows "over " must still arrive.
    Do("second = play('film.mp4', function() manager:Destroy(second) manager:DestroyImp(second) second:Play() end)");
    RunFrames(3);
    Do("manager:Pause(first)");
    RunFrames(30);
    EXPECT_EQ(Do("return news"), "0/0 0/0 1/0 1/0 over 4/0 ") << "the second one, which ends there";
    EXPECT_EQ(Do("return second:GetMediaPlayer()"), "");
    Do("news = '' manager:Continue(first)");
    RunFrames(30);
    EXPECT_EQ(Do("return news"), "over 4/0 ");

    Do("for i = 1, 3 do play('film.mp4') end");
    RunFrames(2);
    EXPECT_GT(Held(), 0);
    // Clear() doesn't drop the players at once: the first process still has its own, switched off,
    // and the updates below let it go.
    VideoPlayManager::GetInstance()->Clear();
    EXPECT_EQ(Do("return first:GetMediaPlayer().Enabled"), "False");
    EXPECT_TRUE(RunUntil(
        []
        {
            VideoPlayManager::GetInstance()->Update();
            return Held() == 0;
        }))
        << "the player's template is given back";
    EXPECT_EQ(Do("return first:GetMediaPlayer()"), "");

    // Leaving the scene ends both films, even the paused one. The film begun from the first one's
    // end isn't ended with them, and its 0/0 and 1/0 come last.
    Do("news = '' play('film.mp4', function() last = play('film.mp4') end) halted = play('film.mp4')");
    RunFrames(3);
    Do("news = '' manager:Pause(halted)");
    RunFrames(1);
    Scene::Load("sea", {});
    RunFrames(3);
    EXPECT_EQ(Do("return news"), "over 4/0 over 4/0 0/0 1/0 ") << "they end with their scene";
    Do("manager:Destroy(last)");

    // Called from an end, this leaves the scene while that end is still being told, so the same
    // film could be ended a second time.
    LuaGlobalState::Globals().Set("leave", Delegate<void()>([] { Scene::Load("reef", {}); }));
    Do("news = '' play('film.mp4', leave)");
    RunFrames(30);
    EXPECT_EQ(Do("return news"), "0/0 1/0 over 4/0 ") << "its end opens the next scene, once";
    Do("news = '' last = play('film.mp4')");
    RunFrames(3);
    Do("last:Stop() leave()");
    RunFrames(3);
    EXPECT_EQ(Do("return news"), "0/0 1/0 ") << "who has stopped it waits for nothing";

    // Stopping the player itself or destroying its object, past the manager, is not an end: no
    // "over " follows.
    for (const std::string skip : {"player:Stop()", "player.Owner:Destroy()"})
    {
        Do("news = '' player = play('film.mp4'):GetMediaPlayer()");
        RunFrames(3);
        Do(skip);
        RunFrames(3);
        EXPECT_EQ(Do("return news"), "0/0 1/0 ") << skip;
    }

    Do("play('film.mp4') manager:Play(manager:CreateNewProcess('film.mp4'))");
    // The callbacks of both films lose their Lua state here, and the destructor destroys that
    // state once more.
    LuaGlobalState::Instance().Destroy();
    RunFrames(30); // what they play goes on, and nobody hears of it
}

TEST_F(VideoPlay, AsksScriptsWhatThereIs)
{
    // The film is in the package, but the answer comes from a script, and without one it is false.
    EXPECT_FALSE(VideoPlayManager::ExistCgRecourcesByPath("film.mp4")) << "nobody knows";
    Do(Files::ReadText(Source("content/Lua/Framework/HostcodeToLuaFunction.lua")));
    EXPECT_TRUE(VideoPlayManager::ExistCgRecourcesByPath("film.mp4"));
    EXPECT_EQ(Do("return manager:ExistCgRecourcesByPath('gone.mp4')"), "False");
}
