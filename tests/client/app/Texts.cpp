/*
 * Runs the sample game with a scripted player whose steps are mostly Lua, to check how texts take
 * their arguments. Each row of CASES holds the text, the wanted result and then the arguments; the
 * loop puts the text into the table row for "fish" and formats it in both ways, which have to
 * agree. A lone percent sign stays as it is.
 */
#include "client/lua/LuaGlobalState.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// What a text becomes with its arguments, by `Language.text` and on bound pages alike.
constexpr const char *CASES = R"lua(
local Language, Tables = require("Game.Language"), require("Framework.Tables")
local row = Tables.Text:find("name", "fish")[1]
for _, case in ipairs({
    { "50% off", "50% off" }, { "50%% off", "50% off" }, { "100%", "100%" },
    { "50% off", "50% off", 7 }, { "100% full: %d", "100% full: 7", 7 },
    { "%d%% off", "7% off", 7 }, { "10%-%d% off", "10%-20% off", 20 },
    { "%s: %05.1f, %+d, %x|%-3s|", "Ada: 002.5, +7, ff|a  |", "Ada", 2.5, 7, 255, "a" },
    { "%u coins", "7 coins", 7 }, { "%d of %s", "4 of 50%d", 12 / 3, "50%d" }, { "%d coins", "2.5 coins", 2.5 }, { "%d coins", "many coins", "many" },
    { "50 % d'or, 20 % d’argent: %d", "50 % d'or, 20 % d’argent: 7", 7 },
    { "%d%% off", "%d%% off" }, -- scripts may format it themselves
}) do
    row.en = case[1]
    local args = table.move(case, 3, #case, 1, {})
    local text, bound = Language.text("fish", table.unpack(args)), HostcodeToLuaFunction.UI_FormatText("fish", args)[2]
    assert(text == case[2] and text == bound, case[1] .. " became " .. text .. ", and bound " .. bound)
end
for _, case in ipairs({ { 12 / 3, "4" }, { 2.5, "2.5" }, { 12345678, "12.3M" }, { 10 ^ 18 | 0, "1000000.0T" } }) do
    assert(Language.short(case[1]) == case[2], Language.short(case[1]))
end)lua";

Player::Step Do(std::string_view aScript)
{
    // The view is copied, not its characters, so the script has to outlive the step, as the
    // literals here do. The comma gives true after a single run.
    return [=] { return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"), true; };
}
}

TEST_F(SampleGame, WritesTextsAsTheyAreMeant)
{
    const ExpectedLine line("there is no text \"fihs\"");
    // Emptying package.loaded makes the next require run the language module anew, so it has to
    // learn "zh" from the stored preference.
    const Player player({
        Player::Wait(5),
        Do(CASES),
        Do("for _ = 1, 2 do assert(tostring(require('Game.Language').text('fihs', 5)) == 'nil') end"),
        Do(R"lua(
            Engine.Preferences.SetText("language", "zh")
            package.loaded["Game.Language"] = nil -- as at the next start
            assert(require("Game.Language").isChosen("zh")))lua"),
        [] { return Application::Quit(), true; },
    });
    Play(300);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
