/*
 * Plays the sample game, presses the shortcuts on its console panel or calls them directly, and
 * checks what they change or log. The fixture repacks the sample with one more scene and collects
 * each console line in mLines; Press empties that list, taps a button and waits for a line, and
 * Heard looks one up. Everything happens in a Player's steps between the game's frames, and a step
 * is asked again until it gives true. Results that are needed after the game has ended are copied
 * out by steps of their own.
 */
#include "client/console/Shortcuts.h"

#include "client/app/AppHost.h"
#include "client/console/UtilsConsole.h"
#include "client/console/commands/RuntimeConsole.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Console.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::Shortcuts;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::RuntimeConsoleLite::RuntimeConsole;
using Quillmark::Tools::UtilsConsole;
using Quillmark::Vesper::AppHost;

namespace
{
class ShortcutButtons : public SampleGame
{
protected:
    ShortcutButtons()
    {
        std::filesystem::copy(Source("content"), mFolder / "content", std::filesystem::copy_options::recursive);
        // The last steps load this scene as scene/reef.scene, in small letters, and expect an
        // object called Reef.
        Files::Write(mFolder / "content/Assets/GameResources/Scene/Reef.scene", R"({ "name": "Reef" })");
        EXPECT_EQ(RunProgram("pack", {mFolder / "content", mFolder / "package"}).Status, 0);
        Console::OnLine += mListener;
    }
    // The listener writes to mLines, so it has to go before the members do.
    ~ShortcutButtons() override { Console::OnLine -= mListener; }

    static Player::Step Do(std::function<void()> aWork)
    {
        // Done at the first call, whatever the work finds. The work runs when its turn comes, not
        // when the list of steps is built.
        return [=] { return aWork(), true; };
    }
    static Player::Step Run(const std::string &aScript)
    {
        // The environment is looked up only when the step runs, since no game exists yet when the
        // steps are listed. The second argument is the name under which the profiler's report
        // shows the script's functions.
        return Do([=] { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "Game/Gulls.lua"); });
    }
    /// A finger on the panel's button, then until the log has such a line.
    Player::Step Press(const std::string &aLabel, const std::string &aLine)
    {
        // The lambda remembers between calls whether it has tapped. While the label isn't there it
        // gives false and looks again; after the tap it waits for the line, or with an empty aLine
        // is done at the next call.
        return [=, this, isPressed = false]() mutable
        {
            if (isPressed) return aLine.empty() || Heard(aLine);
            for (const auto *label : Player::Find("UtilsConsole/content/shortcuts")->GetAllBelow<Label>())
                if (label->Text() == aLabel)
                {
                    // Emptied before the tap, so that a line from an earlier press can't count for
                    // this one.
                    mLines.clear();
                    const auto corners = label->Owner().MakeRect().Corners();
                    Player::Tap(Vector2(corners[0] + corners[2]) * 0.5f);
                    isPressed = true;
                }
            return false;
        };
    }
    static Player::Step CloseConsole()
    {
        return []
        {
            // Read before hiding, so the step is done only in a call that found the console open.
            // Until then it keeps waiting for it.
            const bool wasOpen = RuntimeConsole::Visible();
            RuntimeConsole::SetVisible(false);
            return wasOpen;
        };
    }
    // The earliest line that contains the part, or null. The pointer goes into mLines and holds
    // only until that list changes, so copy the text to keep it.
    const std::string *Heard(const std::string &aPart) const
    {
        const auto found = std::ranges::find_if(mLines, [&](const std::string &aLine)
                                                { return aLine.find(aPart) != std::string::npos; });
        return found == mLines.end() ? nullptr : &*found;
    }

    std::vector<std::string> mLines;

private:
    const Delegate<void(const std::string &, const std::string &, ELine)> mListener =
        [this](const std::string &aText, const std::string &, ELine) { mLines.push_back(aText); };
};

void ExpectLogLevels()
{
    using enum Log::LogLevel;
    Button *button = UtilsConsole::AddShortcut("Level", &Shortcuts::ChangeLogLevel, false, true);
    // Each row starts from what the last one left. The first three are refused, so level and label
    // stay at Debug and "Level"; "2" then chooses Warn, and words work as well as numbers.
    const std::tuple<const char *, Log::LogLevel, const char *> cases[] = {
        {"5", Debug, "Level"},          {"loud", Debug, "Level"},        {"", Debug, "Level"},
        {"2", Warn, "LogLevel:Warn"},   {"None", None, "LogLevel:None"}, {"4", None, "LogLevel:None"},
        {"Info", Info, "LogLevel:Info"}};
    Log::OutputLevel = Debug;
    for (const auto &[params, level, text] : cases)
    {
        Shortcuts::ChangeLogLevel(params, button);
        EXPECT_EQ(Log::OutputLevel, level) << params;
        EXPECT_EQ(button->Owner().GetBelow<Label>()->Text(), text);
    }
    Shortcuts::ChangeLogLevel("None", button);
    GameEnd::Run(EGameEnd::SETTINGS);
    EXPECT_EQ(Log::OutputLevel, None) << "the developer has chosen it for the next game too";
    Shortcuts::ChangeLogLevel("Info", button);
    EXPECT_TRUE(Console::Enabled);
}

void ExpectResolutions()
{
    // Refused are a missing or single number, words, a missing or negative height, two spaces
    // between the numbers, and zeros. The size must still be the 128 x 72 that Play begins with.
    for (const char *params : {"", "64", "wide x high", "64x", "64x-1", "64  36", "0x0"})
        EXPECT_THROW(Shortcuts::SetResolution(params, nullptr), std::invalid_argument) << params;
    EXPECT_EQ(Screen::Size(), Vector2(128, 72));
    // Raised before each comparison: 65, 66, 67, one width for each accepted separator, which are
    // x, space and comma.
    float width = 64;
    for (const char *params : {"65x36", "66 36", "67,36"})
    {
        Shortcuts::SetResolution(params, nullptr);
        EXPECT_EQ(Screen::Size(), Vector2(++width, 36));
    }
}
}

TEST_F(ShortcutButtons, DoWhatTheirLabelsSay)
{
    std::string report;
    // Not 0, so that a step that was never reached can't pass for a halted game.
    float speed = -1;
    const auto brokenProfiler = [this](const std::string &aModule, const std::string &aLine)
    {
        // aModule is pasted behind an assignment and may bring a second statement: the one with
        // nil clears the loaded module and then makes error its loader, so requiring it fails.
        const auto steps = std::vector{Run("package.loaded.luaprof = " + aModule), Press("LuaProfilerFrame", aLine)};
        // Goes on to the next step only when the present one gives true, and is done after the
        // last: next goes from 0 to 1 after the script, and to 2 once the line is heard.
        return [steps, next = size_t(0)]() mutable { return steps[next]() && ++next == steps.size(); };
    };
    const ExpectedLine none("not found profiler in: luaprof"), invalid("invalid profiler in: luaprof"),
        empty("luaprof needs the functions start, stop and report");

    // A loop to a million makes countGulls the slowest function, and it stands in the third line
    // of its script, hence Gulls.lua:3. The button measures one frame, the call with "3" counts
    // three calls. The call with "30" is followed at once by a restart, after which the new game
    // has to run at full speed.
    Player player({
        Player::Wait(60),
        Run(R"lua(local Day = require("Game.Day")
                  local update = Day.update
                  local function countGulls() for _ = 1, 1000000 do end end
                  function Day.update() countGulls() update() end)lua"),
        Do([] { AppHost::Instance()->InitUtilsConsole(true); }),
        Do([] { UtilsConsole::Instance()->Toggle(true); }),
        Player::Wait(3),

        Press("LuaProfilerFrame", "Lua profiler: "),
        Do([&] { report = *Heard("Lua profiler: "); }),
        Do([&] { speed = Time::Scale; }),
        CloseConsole(),
        Press("ResumeExecution", ""),
        [] { return Time::Scale == 1; },
        Do([] { Shortcuts::LuaProfilerFrame("3", nullptr); }),
        [&] { return Heard(" 3  countGulls Game/Gulls.lua:3") != nullptr; },
        CloseConsole(),
        Do([] { Shortcuts::ResumeExecution("", nullptr); }),
        Do([] { Shortcuts::LuaProfilerFrame("30", nullptr); }),
        Do([] { AppHost::Instance()->RestartGame(); }),
        Player::Wait(60),
        [] { return Time::Scale == 1; }, // the new game isn't halted

        Press("MemoryWarning\n(打印Vardo对象)", "MemoryWarningReceived"),
        Press("资源使用统计", "Total used assets"),
        CloseConsole(),
        Press("HeapDump", "hostenv_heap_"),
        CloseConsole(),
        Press("开启资源内存显示", ""),
        [] { return UtilsConsole::Instance()->showMemory; },

        brokenProfiler("{ start = print }", "luaprof needs"),
        brokenProfiler("7", "invalid profiler"),
        brokenProfiler("nil package.preload.luaprof = error", "not found profiler"),

        Do(&ExpectLogLevels),
        Do(&ExpectResolutions),
        Do([] { Shortcuts::ShortcutLoadScene("scene/reef.scene", nullptr); }),
        [] { return SceneObject::Find("Reef") && !SceneObject::Find("Start"); },
        Do([] { Application::Quit(); }),
    });
    Play(5000);
    // The report is filled by a step, so there is nothing to take apart below unless the steps
    // were done.
    ASSERT_TRUE(player.IsDone());
    const std::string first = "function\n";
    // The rows begin after the heading that ends in "function", and the first of them must be
    // countGulls, called once.
    const std::string slowest = report.substr(report.find(first) + first.size());
    EXPECT_NE(slowest.substr(0, slowest.find('\n')).find("1  countGulls Game/Gulls.lua:3"), std::string::npos)
        << report;
    EXPECT_EQ(speed, 0) << "the frame can be looked at";
}
