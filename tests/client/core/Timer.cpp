/*
 * Checks in which frames a timer runs its action. Note writes the number of the current frame into
 * mRuns, so a whole course of events can be compared as a short string such as "35". RunFrames
 * drives the timers through the engine's frames, while TakeDays calls Timer::Loop itself to get
 * through hours quickly.
 */
#include "client/core/Timer.h"

#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::Timer;

namespace
{
// A quarter has an exact binary form, so sums of it meet limits such as 0.5 and 1 without
// rounding.
constexpr double FRAME = 0.25;

class Timers : public testing::Test
{
protected:
    ~Timers() override
    {
        // Actions made by Note hold a pointer to this fixture, so they must be gone before it is.
        Timer::Clear();
        RunFrames(1);
    }

    void RunFrames(int aCount)
    {
        for (int i = 0; i < aCount; ++i)
        {
            // Counted before the frame runs, so that actions in the first frame write 1 and 0 is
            // left for a call at once.
            ++mFrame;
            Frame::Run(FRAME);
        }
    }
    /// Writes down the frames in which it runs; 0 is the call that made the timer.
    Delegate<void()> Note()
    {
        return [this] { mRuns += std::to_string(mFrame); };
    }

    int mFrame = 0;
    std::string mRuns;
};
}

TEST_F(Timers, RunWhenTheirTimeHasCome)
{
    const struct
    {
        float Interval;
        int32_t Count;
        bool Now;
        float Scale;
        // A timer compares the time gathered in earlier frames before it adds the current one. For
        // 0.5 s, frames 1 and 2 gather 0.25 each, frame 3 runs the action and frame 5 does so
        // again. At 4800 times the speed a frame brings 1200 s, so 3600 s are full after three
        // frames and the action runs in the fourth.
        const char *Runs;
    } cases[] = {
        {0, 3, false, 1, "123"},
        {-1, 2, false, 1, "12"},
        {0, 1, true, 1, "0"},
        {0, 3, true, 1, "012"},
        {0, 0, false, 1, ""},
        {0.5f, 2, false, 1, "35"},
        {0.6f, Timer::FOREVER, false, 1, "47"}, // what is left over is let go
        {0.5f, 2, false, 2, "23"},
        {3600, 2, false, 4800, "47"},
        {0.5f, 2, false, 0, ""},
    };
    for (const auto &[interval, count, now, scale, runs] : cases)
    {
        mFrame = 0;
        mRuns.clear();
        const int32_t timer = Timer::Execute(Note(), interval, count, now, scale);
        RunFrames(8);
        EXPECT_EQ(mRuns, runs) << interval << " s, " << count << " times";
        Timer::Cancel(timer);
        // ExecuteInRealTime is given no flag for a run at once, so these cases have no
        // counterpart.
        if (now) continue;
        for (const float speed : {0.f, 0.1f, 10.f})
        {
            Time::Scale = speed;
            mFrame = 0;
            mRuns.clear();
            const int32_t real = Timer::ExecuteInRealTime(Note(), interval, count);
            // Real time ignores Time::Scale, but the timer's own scale still counts.
            Timer::SetTimeScale(real, scale);
            RunFrames(8);
            EXPECT_EQ(mRuns, runs) << interval << " s, " << count << " times at the speed " << speed;
            Timer::Cancel(real);
        }
        Time::Scale = 1;
    }
}

TEST_F(Timers, TakeDays)
{
    for (const auto &[seconds, rate] : {std::pair(3600, 60), {86400, 30}})
    {
        int frames = 0;
        bool isOver = false;
        Timer::Execute([&] { isOver = true; }, float(seconds));
        for (; !isOver && frames < 2 * seconds * rate; ++frames) Timer::Loop(1 / float(rate));
        // A float near 86400 moves in steps of 1/128 s, so adding 1/30 to a plain float sum would
        // drift far off. Allowed are 0.072 s for the hour and about 1.7 s for the day.
        EXPECT_NEAR(double(frames) / rate, seconds, 2e-5 * seconds) << rate;
    }
}

TEST_F(Timers, ActionsMakeChangeAndEndTimers)
{
    int32_t own = 0;
    own = Timer::Execute(
        [&]
        {
            Note()();
            Timer::Cancel(own);
            const int32_t next = Timer::Execute(Note(), 0, 2); // begins with the next frame
            EXPECT_GT(next, own);
        },
        0, Timer::FOREVER);
    RunFrames(4);
    EXPECT_EQ(mRuns, "123");

    mRuns.clear();
    Timer::Cancel(own); // long over: whoever came after it is not touched
    const int32_t slow = Timer::Execute(Note(), 0.25f, Timer::FOREVER, false, 0);
    Timer::Execute([] { Timer::Clear(); }, 1);
    RunFrames(2);
    Timer::SetTimeScale(slow, 1);
    RunFrames(10);
    EXPECT_EQ(mRuns, "89") << "frame 7 gave it time again, and in frame 9 all were cleared";

    mFrame = 0;
    mRuns.clear();
    own = Timer::Execute(
        [&]
        {
            Note()();
            Timer::SetTimeScale(own, 0);
        },
        float(FRAME), Timer::FOREVER);
    RunFrames(4);
    EXPECT_EQ(mRuns, "2") << "it has halted itself";
}

TEST_F(Timers, GoOnWhenAnActionFails)
{
    const ExpectedLine line("exception while executing timer:\na leak");
    Timer::Execute([] { throw std::runtime_error("a leak"); }, 0, 2);
    Timer::Execute(Note(), 0, 2);
    RunFrames(3);
    // The failing timer was made first, so these runs show that the loop goes on behind it.
    EXPECT_EQ(mRuns, "12");

    const ExpectedLine none("executing null action with Timer!");
    EXPECT_EQ(Timer::Execute(nullptr, 1), -1);
    Timer::Cancel(-1);
}
