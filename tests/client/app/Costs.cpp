/*
 * Plays the sample game with its console recording, while a second player notes the draw calls of
 * the same frames independently. The recorded text is then split into rows, compared with those
 * notes frame by frame, and summed for each screen. The averages must be among the lines that the
 * console told during play.
 */
#include "client/app/Player.h"
#include "client/app/SampleGame.h"
#include "client/console/UtilsConsole.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/render/FrameCost.h"

#include <sstream>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Tools::UtilsConsole;

// A step that is done at once. It copies the script, since the argument may be gone by the time
// the step runs.
static Player::Step Run(const std::string &aScript)
{
    return [=]
    {
        LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
        return true;
    };
}

TEST_F(SampleGame, RecordsWhatEachOfItsScreensDraws)
{
    std::vector<std::string> told;
    const auto before = Console::OnLine;
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine) { told.push_back(aText); };

    std::vector<int32_t> drawn;
    const auto isRecording = [] { return UtilsConsole::Instance() && UtilsConsole::Instance()->recordMemory; };
    // Its only step never succeeds, so it is asked again throughout the play and notes a number
    // whenever the recording is on.
    const Player watch({[&]
                        {
                            if (isRecording()) drawn.push_back(FrameCost::Last.DrawCalls);
                            return false;
                        }});
    std::string record;
    const Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Run("Quillmark.Vesper.VesperApp.Instance:InitUtilsConsole(true)"),
        Player::Wait(30),
        Run(R"lua(
            panel = Quillmark.Tools.UtilsConsole.Instance
            panel:ToggleMemory()
            panel:ToogleMemoryWithOutDisplay() -- not while it shows anything
            assert(panel.showMemory and panel.recordMemoryStr == "")
            Logic.gmLogic:dealGm("draws 1")
            panel:ToggleMemory()               -- nor the other way round
            assert(panel.recordMemory and not panel.showMemory)
        )lua"),
        Player::Wait(20),
        Player::Click("Main/MainPage/Bottom/Chart"),
        [&] { return !isRecording(); },
        [&]
        {
            record = UtilsConsole::Instance()->recordMemoryStr;
            return true;
        },
    });
    Play(1000);
    // Put back before the first ASSERT, which leaves the test when it fails: the added handler
    // refers to a local vector.
    Console::OnLine = before;
    ASSERT_TRUE(player.IsDone());

    std::istringstream rows(record);
    std::string row;
    std::map<std::string, std::pair<int32_t, int32_t>> screens; // frames and draw calls
    for (size_t i = 0; std::getline(rows, row); ++i)
    {
        std::istringstream text(row);
        // Columns are parted by white space: the first names the screen, and the one at index 24
        // has the draw calls.
        const std::vector<std::string> columns{std::istream_iterator<std::string>(text), {}};
        ASSERT_EQ(columns.size(), 30u) << row;
        const int32_t calls = std::stoi(columns[24]);
        if (i < drawn.size()) EXPECT_EQ(calls, drawn[i]) << "in frame " << i;
        // A new screen starts with zeros. Frames of 10, 11 and 11 calls add up to 3 and 32, and
        // the whole division below makes that 10 a frame.
        auto &[frames, all] = screens[columns[0]];
        ++frames;
        all += calls;
    }
    // Without this, an empty list would let the comparison above pass unnoticed.
    EXPECT_GT(drawn.size(), 50u);
    ASSERT_TRUE(screens.contains("FleetSection") && screens.contains("ChartSection")) << record.substr(0, 1000);
    for (const auto &[name, cost] : screens)
        EXPECT_TRUE(
            std::ranges::count(told, name + ": " + std::to_string(cost.second / cost.first) + " draw calls a frame"))
            << name;
}
