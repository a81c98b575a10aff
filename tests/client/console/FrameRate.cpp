/*
 * Feeds the frame counter made-up times and compares its text and its average with sums done by
 * hand. The text comes from a window of four frames, while the average gathers the values of the
 * moments at which AddToAverage was called since BeginAverage.
 */
#include "client/console/FrameRate.h"

#include <gtest/gtest.h>
#include <vector>

using Quillmark::Tools::FrameRate;

TEST(FrameRate, IsTheMeanOfTheLastFourFrames)
{
    constexpr double SLOW = 1.0 / 8, USUAL = 1.0 / 32, FAST = 1.0 / 128;
    struct Case
    {
        const char *Name;
        std::vector<double> Seconds; // from frame to frame
        const char *Shown;
    };
    // One frame of 1/32 s gives 32 / 4 = 8.0, as the three missing ones add nothing.
    for (const auto &[name, seconds, shown] : std::initializer_list<Case>{
             {"those that are still to come count as none", {USUAL}, "8.0"},
             {"steady", {USUAL, USUAL, USUAL, USUAL}, "32.0"},
             {"down to a half", {1 / 29.9, 1 / 29.9, 1 / 29.9, 1 / 29.9}, "29.5"},
             {"older ones are forgotten", {SLOW, SLOW, USUAL, USUAL, USUAL, USUAL}, "32.0"},
             {"more than it has texts for", {FAST, FAST, FAST, FAST}, "69.5"},
             {"two at one time", {USUAL, 0}, "69.5"},
             {"and four frames after them", {0, USUAL, USUAL, USUAL, USUAL}, "32.0"},
         })
    {
        FrameRate rate;
        double time = 0;
        // The first time has no frame before it to measure from, so Take answers false.
        EXPECT_FALSE(rate.Take(time)) << name;
        for (const double step : seconds) EXPECT_TRUE(rate.Take(time += step)) << name;
        EXPECT_EQ(rate.Text(), shown) << name;
    }
}

TEST(FrameRate, HasAnAverageThatStays)
{
    FrameRate rate;
    double time = 0;
    rate.Take(time);
    for (const double step : {1.0 / 64, 1.0 / 64, 1.0 / 64, 1.0 / 64, 1.0 / 32, 1.0 / 32, 1.0 / 32, 1.0 / 32})
    {
        rate.Take(time += step);
        if (time >= 4.0 / 64) rate.AddToAverage();
    }
    EXPECT_EQ(rate.Average(), (64 + 56 + 48 + 40 + 32) / 5);
    // Take alone moves the window but leaves the average at 240 / 5 = 48.
    rate.Take(time += 1);
    EXPECT_EQ(rate.Average(), 48);
    rate.BeginAverage();
    EXPECT_EQ(rate.Average(), 0);
}
