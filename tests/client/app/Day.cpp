/*
 * Lets the sky run twentyfold on the login page through one morning and one evening, and measures
 * how long that takes. Then it clicks the setting that ties the day to the player's clock, and
 * compares the sky's hour and day with local time. A Lua listener counts the changes between light
 * and dark, and the steps wait on its counters.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/sky/uNimbTimeline.h"
#include "engine/core/Time.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <cmath>
#include <ctime>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

TEST_F(SampleGame, HasDaysOfSomeMinutesOrAsLongAsThePlayers)
{
    const auto count = [](const char *aName) { return LuaGlobalState::Globals().Get<int32_t>(aName); };
    const auto hour = [] { return uNimbTimeline::instance->Timeline(); };
    // These starting values fail the checks at the end, so steps that never ran can't pass.
    float begin = 0, length = 0, late = 24;
    int32_t daysApart = 1;
    Player player({
        Player::KnowTheGame(),
        [] { return Player::Find("Main/LoginPage") != nullptr; },
        [&]
        {
            // The counters are set to zero before a later step reads them as integers.
            LuaGlobalState::Instance().LuaEnv()->Run("lit, putOut = 0, 0\n"
                                                     "eventManager:AddListener('dark', 'test', function(isDark)\n"
                                                     "    if isDark then lit = lit + 1 else putOut = putOut + 1 end\n"
                                                     "end)",
                                                     "test");
            begin = Time::Now();
            return Time::Scale = 20, true;
        },
        [&] { return count("putOut") == 1 && hour() > 12; },
        [&] { return count("lit") == 1 && hour() > 18.75f; },
        [&] { return length = Time::Now() - begin, Time::Scale = 1, true; },
        Player::Click("Main/LoginPage/Settings"),
        Player::Wait(30),
        Player::Click("Plot/SettingsPage/Panel/Day"),
        Player::Wait(5),
        [&]
        {
            const std::time_t now = std::time(nullptr);
            const std::tm &clock = *std::localtime(&now);
            // The remainder brings the difference to between -12 and 12 hours, so midnight does no
            // harm: 23.98 against 0.01 gives -0.03, not 23.97. Seconds are left out, which is at
            // most a minute, or 0.017 hours, of the 0.05 allowed.
            late = std::remainder(hour() - float(clock.tm_hour) - float(clock.tm_min) / 60, 24.0f);
            daysApart = uNimbTimeline::instance->Day() - clock.tm_mday;
            return Application::Quit(), true;
        },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_NEAR(length, 480, 60);
    EXPECT_NEAR(late, 0, 0.05f); // a minute may have passed meanwhile
    EXPECT_EQ(daysApart, 0) << "a night of the game has passed";
    EXPECT_EQ(Preferences::GetInt("Real_Day"), 1);
}
