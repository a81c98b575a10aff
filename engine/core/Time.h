#pragma once

#include <cstdint>

namespace Engine
{
/// The game's clock, in seconds. It stands still between frames; the frame loop, or a test, steps it.
class Time
{
public:
    /// Begins a frame: the given time has gone by since the last one began.
    static void Step(double aSeconds);

    static float Delta() { return float(sDelta); }
    static float UnscaledDelta() { return float(sUnscaledDelta); }
    /// Game time since the start, slowed down and sped up by `Scale`.
    static double Now() { return sNow; }
    static double UnscaledNow() { return sUnscaledNow; }
    static int64_t Frame() { return sFrame; }

    /// Sums of frame times may miss a round figure by less than this.
    static constexpr double TOLERANCE = 1e-6;

    /// 0 stops the game, 1 is its usual speed, 100 the greatest.
    static float Scale;
    /// Game time between two physics steps.
    static float FixedStep;
    /// Frames a second that the loop aims at; 0 or less: as many as the screen shows.
    static int32_t TargetFrameRate;

    /// Seconds on the real clock since the program started, at this very moment. From any thread.
    static double Real();

private:
    static double sDelta, sUnscaledDelta, sNow, sUnscaledNow;
    static int64_t sFrame;
};
}
