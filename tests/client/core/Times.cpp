/*
 * Checks the game's speed, which follows a list of wishes, and the server's clock. Both are kept
 * in static state, so the tests put back the speed and the time zone they change.
 */
#include "client/core/TimeUtil.h"

#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"

#include <cmath>
#include <ctime>
#include <gtest/gtest.h>

TEST(Times, TheLatestWishForASpeedCounts)
{
    const float &scale = Engine::Time::Scale;
    const auto slow = TimeUtil::SetTimeScale(0.5f), slower = TimeUtil::SetTimeScale(0.25f);
    EXPECT_EQ(TimeUtil::GetTimeReccords(), "0.5,0.25,");
    EXPECT_EQ(scale, 0.25f);
    // Changes the older wish where it stands: it stays behind 0.25 and shows only once that one is
    // deleted.
    TimeUtil::ResetTimeScale(slow, 0.75f);
    EXPECT_EQ(scale, 0.25f);
    TimeUtil::ResetTimeScale(slower, 2);
    EXPECT_EQ(scale, 2);
    TimeUtil::DeleteTimeScale(slower);
    EXPECT_EQ(scale, 0.75f);
    TimeUtil::ResetTimeScale(slower, 3);
    // A deleted wish is no longer changed, so it keeps its last 2.
    EXPECT_EQ(slower->timeScale, 2);
    TimeUtil::DeleteTimeScale(slow);
    EXPECT_EQ(scale, 1);

    Engine::LuaEnvironment().Run(R"lua(
        local wish = TimeUtil.SetTimeScale(0.5)
        assert(wish.timeScale == 0.5 and Engine.Time.Scale == 0.5 and TimeUtil.GetServerTime() > 0)
        TimeUtil.DeleteTimeScale(wish)
    )lua",
                                 "wish");
    EXPECT_EQ(scale, 1);

    for (const float wrong : {-1.0f, NAN, INFINITY}) EXPECT_THROW(TimeUtil::SetTimeScale(wrong), std::invalid_argument);
    EXPECT_EQ(scale, 1);

    TimeUtil::SetTimeScale(0);
    TimeUtil::DeleteTimeScale(nullptr);
    EXPECT_EQ(scale, 0);
    TimeUtil::ClearAllTimeScale();
    EXPECT_EQ(scale, 1);
    EXPECT_EQ(TimeUtil::GetTimeReccords(), "");
}

TEST(Times, TheServersClockGoesOnByItself)
{
    // In summer, at a place an hour east: the device's clock still counts from 1970 in universal time.
    setenv("TZ", "TEST-1SUMMER,0,365", 1);
    // The C library takes in the new TZ here. In its notation, -1 means an hour east.
    tzset();
    TimeUtil::SetServerDiffTime(0);
    const std::time_t earlier = std::time(nullptr), now = TimeUtil::GetServerTime(), later = std::time(nullptr);
    EXPECT_TRUE(earlier <= now && now <= later) << now - earlier;
    unsetenv("TZ");
    tzset();

    const auto before = uint32_t(TimeUtil::GetCurrentRunningTime());
    TimeUtil::SetServerDiffTime(UINT32_MAX);
    const uint32_t passed = TimeUtil::GetServerTime() + 1; // past the largest number, it begins at 0 again
    // If two seconds have passed, the clock went from UINT32_MAX to 1, and adding 1 gives 2. The
    // running time was read before the clock was set and again after it was asked, so it can't be
    // the smaller one.
    EXPECT_LE(passed, uint32_t(TimeUtil::GetCurrentRunningTime()) - before);
}
