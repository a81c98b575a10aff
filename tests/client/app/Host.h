/*
 * Gives tests a small game without a window, whose Lua modules come from a map in memory. Open
 * writes and packs a scene, starts the game and runs its first frames; Run then moves it on, Do
 * runs scripts in it, and Heard returns what they noted with hear. Sources and the Reset scene
 * have to be set before Open, which uses them.
 */
#pragma once

#include "client/app/Game.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Files.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>

/// The client, a frame at a time, with an application module that writes down what it is told.
class Host : public testing::Test
{
protected:
    Host()
    {
        // Each text is followed by a space, so what a test expects ends with one: hear('a')
        // hear('b') gives "a b ".
        mSources["Init.lua"] = "heard = ''; function hear(text) heard = heard .. text .. ' ' end";
        mSources["Game/LuaApp.lua"] = R"lua(return {
            onInit = function(app) hear("init" .. tostring(app == Quillmark.Vesper.AppHost.Instance)) end,
            onDestroy = function() hear("destroy") end,
            start = function() hear("start") end,
            update = function(seconds) hear("u" .. seconds) end,
            lateUpdate = function(seconds) hear("l" .. seconds) end,
            dispatchToLuaInt = function(event, number) hear(event .. number) end,
            dispatchToLuaString = function(event, text) hear(event .. text) end,
            SceneSimu = function(id) hear("simu" .. id) end })lua";
        // Hooked up before there is a game, so that lines from its start are kept as well.
        Engine::Console::OnLine += mListener;
    }
    ~Host() override
    {
        // The game ends first, so its last lines still reach mLines; then the listener goes,
        // before the members it writes to.
        End();
        Engine::Console::OnLine -= mListener;
    }

    /// The first scene, whose host is of that class and has these fields.
    void Open(const std::string &aHost, const std::string &aFields = {})
    {
        using namespace Engine;
        using Quillmark::Framework::LuaIntegration::LuaGlobalState;
        // The quote after the class is added here, so aFields has to begin with its own comma, as
        // in , "Speed": 2.
        const std::string scene = R"({ "name": "App", "components": [{ "type": ")" + aHost + '"' + aFields + R"(},
                 { "type": "Engine.GestureSystem" }, { "type": "Engine.TapRecogniser" },
                 { "type": "Engine.DragRecogniser" }, { "type": "Engine.DragRecogniser", "FingerCount": 2 },
                 { "type": "Engine.PinchRecogniser" }],
                 "children": [{ "name": "EventSystem", "components": [{ "type": "Engine.EventSystem" }] }] })";
        for (const char *name : {"start", "Reset"})
            Files::Write(mFolder / "content/Resources" / (std::string(name) + ".scene"), scene);
        // Replaces the copy that the loop has just written, and so has to come after it.
        if (mReset) Files::Write(mFolder / "content/Resources/Reset.scene", *mReset);
        std::filesystem::copy(Source("content/misc"), mFolder / "content/misc",
                              std::filesystem::copy_options::recursive);
        std::filesystem::create_directory(mFolder / "data");
        // The game is given the package, not the folder, so all content has to be written by now.
        EXPECT_EQ(RunProgram("pack", {mFolder / "content", mFolder / "package"}).Errors, "");
        Console::Shown = ELine::WARNING;
        mGame = std::make_unique<Game>(Options{.Package = mFolder / "package",
                                               .Data = mFolder / "data",
                                               .Headless = true,
                                               .Width = 32,
                                               .Height = 18,
                                               .Frames = 1});
        // Set before the first frames run. A path that isn't in the map is added with an empty
        // source, so the loader gets an empty module rather than nullopt.
        LuaGlobalState::LoadLua = [this](const std::string &aPath) -> std::optional<Bytes>
        { return Bytes(mSources[aPath].begin(), mSources[aPath].end()); };
        Run(2);
    }
    /// The player leaves.
    void End() { mGame = nullptr; }
    static void Run(int aFrames)
    {
        // Half a second a frame, so Run(2) is one second.
        for (int i = 0; i < aFrames; ++i) Engine::Frame::Run(0.5);
    }
    static void Do(std::string_view aScript)
    {
        Quillmark::Framework::LuaIntegration::LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
    }
    /// What the scripts were told since the last call.
    static std::string Heard()
    {
        auto globals = Quillmark::Framework::LuaIntegration::LuaGlobalState::Globals();
        const auto heard = globals.Get<std::string>("heard");
        // Emptied after reading, so that each call returns just what is new.
        globals.Set("heard", "");
        return heard;
    }

    const Folder mFolder;
    // By path, such as "Game/LuaApp.lua"; a derived fixture may replace an entry before it calls
    // Open.
    std::map<std::string, std::string> mSources;
    std::vector<std::string> mLines;   // of the console
    std::optional<std::string> mReset; // the scene, if it isn't as the first one

private:
    // Null before Open and after End, which may therefore be called again by the destructor.
    std::unique_ptr<Game> mGame;
    // A member with an initialiser, so it exists before the constructor's body hooks it up, and
    // the destructor can take off the same one.
    const Engine::Delegate<void(const std::string &, const std::string &, Engine::ELine)> mListener =
        [this](const std::string &aText, const std::string &, Engine::ELine) { mLines.push_back(aText); };
};
