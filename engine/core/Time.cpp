/*
 * Keeps the game clock: each `Step` turns one frame's time into a scaled and an unscaled delta,
 * adds both to running sums and counts the frame, while `Real` reads the steady clock directly.
 */
#include "engine/core/Time.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <chrono>

namespace Engine
{
static const auto description =
    Describe<Time>("Engine.Time")
        .Members<&Time::Delta, &Time::UnscaledDelta, &Time::Now, &Time::UnscaledNow, &Time::Frame, &Time::Real,
                 &Time::Scale, &Time::FixedStep, &Time::TargetFrameRate>();

float Time::Scale = 1;
float Time::FixedStep = 0.02f;
int32_t Time::TargetFrameRate = 60;
double Time::sDelta = 0, Time::sUnscaledDelta = 0, Time::sNow = 0, Time::sUnscaledNow = 0;
int64_t Time::sFrame = 0;

static const auto start = std::chrono::steady_clock::now();

void Time::Step(double aSeconds)
{
    constexpr float FASTEST = 100;
    sUnscaledDelta = aSeconds;
    // A zero, negative or NaN `Scale` gives 0; 250 counts as 100, so 0.02 s becomes 2 s.
    sDelta = Scale > 0 ? aSeconds * std::min(Scale, FASTEST) : 0; // whatever scripts have set
    sUnscaledNow += sUnscaledDelta;
    sNow += sDelta;
    ++sFrame;
}

double Time::Real() { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); }
}
