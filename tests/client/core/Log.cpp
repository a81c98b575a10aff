/*
 * Checks which lines reach the console, the platform's log service and the hooks of host and
 * script. The fixture puts recorders into these static hooks, and the tests then log at chosen
 * levels and compare what was recorded. A line below the output level goes nowhere, one from
 * another thread reaches the service only when MainThread runs, and a service or hook that throws
 * must not disturb the caller.
 */
#include "client/core/Log.h"

#include "client/core/LogUpload.h"
#include "engine/core/Console.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <regex>
#include <thread>

using namespace Engine;
using namespace Quillmark::Framework;
using Level = Log::LogLevel;

namespace
{
/// Hears the console and the platform's log service.
class Logs : public testing::Test
{
protected:
    Logs()
    {
        Console::OnLine += mListener;
        LogUpload::Service = [this](const std::string &aJson) { mSent.push_back(ParseJson(aJson)); };
        LogUpload::HotfixVersion = [] { return std::string("7"); };
        Log::SendLog_CS = [this](const std::string &, int32_t) { ++mHostErrors; };
        Log::SendLog_lua = [this](const std::string &aName, const std::string &aText)
        { mScriptErrors += aName + aText; };
    }
    ~Logs() override
    {
        // Levels, interval and hooks are static and outlive the fixture, and several hooks capture
        // this, so they have to be taken out before it is gone.
        Console::OnLine -= mListener;
        Log::OutputLevel = Level::Debug;
        Log::UploadLevel = Level::Fatal;
        Log::OutputToConsole = true;
        Log::UploadInterval = 0;
        LogUpload::Service = nullptr;
        Log::SendLog_CS = nullptr;
        Log::SendLog_lua = nullptr;
    }

    // Empties the record as it reads it, so that the next check sees only lines logged since.
    std::string Heard() { return std::exchange(mHeard, {}); }

    std::string mHeard, mScriptErrors;
    std::vector<Json> mSent;
    int mHostErrors = 0;

private:
    // Kept as a member because the destructor has to remove the same delegate that the constructor
    // added.
    const Delegate<void(const std::string &, const std::string &, ELine)> mListener =
        [this](const std::string &aText, const std::string &, ELine) { mHeard += aText; };
};
}

TEST_F(Logs, HaveTimeLevelAndTheMessageAsItIs)
{
    Log::Info("LuaApp must have function '{0}' !");
    // The braces must come through unchanged: a message without arguments is not treated as a
    // format.
    const std::regex form(R"(\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{4}\]\[Info\]LuaApp must have function '\{0\}' !)");
    EXPECT_TRUE(std::regex_match(Heard(), form));
    EXPECT_STREQ(Log::GetLevelDesc(Level(7)), "None");

    const ExpectedLine line("][Warning]leak");
    Log::OutputLevel = Level::Warn;
    Log::Info("all is well");
    Log::Warn("leak");
    EXPECT_TRUE(Heard().ends_with("leak"));
    Log::GmSetLogLevel(Level::None);
    Log::Fatal("sunk");
    Log::FatalForLua("Ship", "sunk");
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(mSent.empty() && mHostErrors == 0 && mScriptErrors.empty()) << "what is dropped is sent nowhere";
}

TEST_F(Logs, GraveLinesGoToThePlatform)
{
    const ExpectedLine line("[Fatal]");
    // The long interval holds back a repeat from the same place. Both calls of the loop share one
    // source line, so with the assertion and the script's error three records are sent, not four.
    Log::UploadInterval = 1e6;
    for (int i = 0; i < 2; ++i) Log::Fatal("sunk"); // one place in the code, so the second is not sent
    Log::AssertForLua(false, "Ship", "afloat");
    Log::FatalForLua("Crew", "all lost");
    ASSERT_EQ(mSent.size(), 3);
    EXPECT_EQ(mSent[0]["name"].get<std::string>().find("tests/client/core/Log.cpp:"), 0) << mSent[0];
    EXPECT_TRUE(mSent[0]["detail"].get<std::string>().ends_with("[Fatal]sunk"));
    EXPECT_EQ(mSent[0]["scriptVersion"], "7");
    EXPECT_EQ(mSent[1]["env"], "lua");
    EXPECT_EQ(mSent[1]["name"], "Ship");
    EXPECT_EQ(mHostErrors, 2);
    // The script hook hears FatalForLua but not the failed assertion before it.
    EXPECT_EQ(mScriptErrors, "Crewall lost");

    // With a traceback the record is named after the frame in [string "..."], here Sea.lua:42;
    // without one, the place at the start of the message has to do.
    Log::FatalWithLua("Framework/Base.lua:3: no ship\n\t[string \"Game/Module/Sea.lua\"]:42: in sail");
    Log::FatalWithLua("Framework/Base.lua:3: no ship");
    EXPECT_EQ(mSent[3]["name"], "Game/Module/Sea.lua:42");
    EXPECT_EQ(mSent[4]["name"], "Framework/Base.lua:3");

    // The thread is joined first, so its line is already waiting when the count is still 5, and
    // Run then delivers it.
    std::thread([] { Log::Fatal("adrift"); }).join();
    EXPECT_EQ(mSent.size(), 5) << "the service belongs to the main thread";
    MainThread::Run();
    EXPECT_EQ(mSent.size(), 6);
}

TEST_F(Logs, AFailingServiceIsToldOnceAndHurtsNobody)
{
    const ExpectedLine line("SDK SendLog Failed !!!"), own("sunk");
    LogUpload::Service = [](const std::string &) { throw std::runtime_error("no signal"); };
    Log::UploadLevel = Level::Warn;
    Log::Warn("sunk");
    EXPECT_NE(Heard().find("no signal"), std::string::npos);

    Log::UploadLevel = Level::None;
    // The hook logs a fatal line itself. If that line were handed to the hook again, the two would
    // call each other without end.
    Log::SendLog_CS = [](const std::string &, int32_t)
    {
        Log::Fatal("sunk again");
        throw std::runtime_error("no signal");
    };
    const ExpectedLine other("a line is not sent to the platform: no signal");
    Log::Fatal("sunk");
}
