/*
 * Steps the shared clock at half scale and then at scale zero, comparing differences since its
 * start is unknown: 0.25 * 0.5 = 0.125 scaled seconds against 1.25 unscaled ones.
 */
#include "engine/core/Time.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Clock, StepsAtItsScale)
{
    const double now = Time::Now(), unscaled = Time::UnscaledNow();
    const int64_t frame = Time::Frame();
    Time::Scale = 0.5f;
    Time::Step(0.25);
    EXPECT_EQ(Time::Delta(), 0.125f);
    EXPECT_EQ(Time::UnscaledDelta(), 0.25f);
    Time::Scale = 0;
    Time::Step(1);
    Time::Scale = 1;
    EXPECT_EQ(Time::Delta(), 0);
    EXPECT_DOUBLE_EQ(Time::Now() - now, 0.125);
    EXPECT_DOUBLE_EQ(Time::UnscaledNow() - unscaled, 1.25);
    EXPECT_EQ(Time::Frame() - frame, 2);
}
