#pragma once

#include "engine/core/Delegate.h"

#include <cstdint>

namespace Quillmark::Framework
{
/// Runs actions later, or again and again, in steps of frame time. A timer begins in the frame after the one that made
/// it, runs at most once a frame, and then counts anew from zero. Actions may make, change and end timers. Main thread
/// only.
class Timer
{
public:
    /// The count of a timer that never ends by itself.
    static constexpr int32_t FOREVER = INT32_MAX;

    /// Runs the action aCount times, every aInterval seconds; the first time at once, if so asked. Gives a number that
    /// is never used again, or -1 if there is no action.
    static int32_t Execute(const Engine::Delegate<void()> &aTimerAction, float aInterval, int32_t aCount = 1,
                           bool aExecuteNow = false, float aTimeScale = 1);
    /// The same by real time, whatever the speed of the game.
    static int32_t ExecuteInRealTime(const Engine::Delegate<void()> &aTimerAction, float aInterval, int32_t aCount = 1);
    /// Numbers of timers that have ended are let pass, here and below.
    static void Cancel(int32_t aTimerId);
    /// How fast time goes by for it: 0 halts it.
    static void SetTimeScale(int32_t aTimerId, float aTimeScale);
    /// Ends all of them.
    static void Clear();

    /// The step of one frame; the main loop takes it.
    static void Loop(float aDeltaTime);
};
}
