/*
 * Checks which lines the console lets through, how it counts repeated ones on stderr, which traces
 * it adds and how it treats listeners that write, throw or serve other threads. The fixture swaps
 * the global listener for one that joins all texts in Told and keeps the last trace; the tests
 * write lines and compare. Console settings are global, so whatever a test changes has to be put
 * back, by TearDown or by the test itself.
 */
#include "engine/core/Console.h"
#include "engine/core/Repeats.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <thread>

using namespace Engine;

/// What the listeners of the console are told during a test.
class ConsoleLines : public testing::Test
{
protected:
    void SetUp() override
    {
        Console::OnLine = [this](const std::string &aText, const std::string &aTrace, ELine)
        {
            Told += aText;
            Trace = aTrace;
        };
    }
    void TearDown() override
    {
        Console::OnLine = Before;
        Console::Filter = ELine::PLAIN;
        Console::Enabled = true;
    }

    // Copied while the fixture is constructed, before SetUp replaces the listener. The replacement
    // captures the fixture and must be gone before the fixture is.
    const Delegate<void(const std::string &, const std::string &, ELine)> Before = Console::OnLine;
    std::string Told, Trace;
};

TEST_F(ConsoleLines, AreFiltered)
{
    // A filter lets its own kind and the graver ones through, and exceptions pass every filter:
    // WARNING keeps e, a and w, drops p and still tells X.
    const std::pair<ELine, const char *> cases[] = {{ELine::ERROR, "eX"},
                                                    {ELine::ASSERT, "eaX"},
                                                    {ELine::WARNING, "eawX"},
                                                    {ELine::PLAIN, "eawpX"},
                                                    {ELine::EXCEPTION, "eawpX"}};
    auto writeAll = []
    {
        Console::Error("e");
        Console::Write(ELine::ASSERT, "a");
        Console::Warn("w");
        Console::Info("p");
        Console::Write(ELine::EXCEPTION, "X");
    };
    for (const auto &[filter, expected] : cases)
    {
        Told.clear();
        Console::Filter = filter;
        writeAll();
        EXPECT_EQ(Told, expected);
    }
    // The last round left the filter at its widest, so only the switch can be what silences the
    // lines here.
    Told.clear();
    Console::Enabled = false;
    writeAll();
    EXPECT_EQ(Told, "");
}

TEST_F(ConsoleLines, AreCountedInTheTerminalWhereTheyComeAgainAndAgain)
{
    testing::internal::CaptureStderr();
    // The leaks differ only in their time, so they count as one line: told in full at first, then
    // at the tenth time with its first row alone. Each crack comes 8 or 9 times and so never
    // reaches ten.
    for (int i = 1; i <= 25; ++i)
    {
        Console::Error("[07:05:" + std::to_string(i) + "]a leak\nstack traceback");
        Console::Error("a crack " + std::to_string(i % 3));
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "error: [07:05:1]a leak\nstack traceback\nerror: a crack 1\nerror: a crack 2\nerror: a crack 0\n"
              "error: 10 times: [07:05:10]a leak\n");
    EXPECT_EQ(std::ranges::count(Told, '\n'), 25) << "listeners hear each";
}

void WarnFromHere() { Console::Warn("here"); }

TEST(Repeats, TellATimeFromOtherBrackets)
{
    for (const std::string text : {"[Bag] lost", "[7] ships", "[3:4] no island", "[10.0.0.1:80] lost", "[]", "[", "",
                                   "12:30] lost", "[12:30", "[at 12:30] lost"})
        EXPECT_EQ(Repeats::WithoutTime(text), text);
    // Only the leading time is cut off; the bracket after it belongs to the message.
    for (const std::string time : {"[2024-03-05 07:05:09.0123]", "[07:05:09]", "[5/3/2024 7:05:09]"})
        EXPECT_EQ(Repeats::WithoutTime(time + "[Bag] lost"), "[Bag] lost");
}

TEST_F(ConsoleLines, TellWhereTheyComeFrom)
{
    Console::Info("plain");
    EXPECT_EQ(Trace, "");
    // TearDown doesn't restore this hook, so the test does it before its checks.
    const auto before = Console::ScriptTrace;
    Console::ScriptTrace = [] { return std::string("Game/Ship.lua:7\n"); };
    WarnFromHere();
    Console::ScriptTrace = before;
    EXPECT_EQ(Trace.find("Game/Ship.lua:7\n"), 0u);
    EXPECT_NE(Trace.find("ConsoleLines_TellWhereTheyComeFrom_Test::TestBody()\n"), std::string::npos) << Trace;
}

TEST_F(ConsoleLines, StandListenersThatWriteAndFail)
{
    // The recorder is added behind the failing listener, so Told gets "12" only if the exception
    // doesn't stop the listeners that follow.
    const auto record = Console::OnLine;
    Console::OnLine = [](const std::string &, const std::string &, ELine)
    {
        Console::Warn("a listener's own line is not told again");
        throw std::runtime_error("I can't hear");
    };
    Console::OnLine += record;
    Console::Info("1");
    Console::Info("2");
    EXPECT_EQ(Told, "12");
}

TEST_F(ConsoleLines, OfOtherThreadsHaveAListenerOfTheirOwn)
{
    static std::string told;
    Console::OnThreadLine = [](const std::string &aText, const std::string &aTrace, ELine)
    { told += aText + (aTrace.empty() ? "" : " with a trace") + "|"; };
    Console::Warn("from here");
    // Joined at once, so told is complete and no longer written to when it is read below.
    std::thread(
        []
        {
            Console::Warn("from elsewhere");
            Console::Info("plain");
        })
        .join();
    Console::OnThreadLine = nullptr;
    EXPECT_EQ(Told, "from here");
    EXPECT_EQ(told, "from elsewhere with a trace|plain|");
}

TEST_F(ConsoleLines, TellWhatAGuardCaught)
{
    EXPECT_FALSE(Guard("a hook", [] { throw std::runtime_error("no such thing"); }));
    // The name can also come from a function, and a thrown value that is no std::exception has no
    // text to show.
    EXPECT_FALSE(Guard([] { return "a late text"; }, [] { throw 5; }));
    EXPECT_TRUE(Guard("a hook", [] {}));
    EXPECT_EQ(Told, "a hook: no such thinga late text: an exception of unknown kind");
}
