#include "client/core/Timer.h"

#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <limits>
#include <vector>

using namespace Engine;

namespace Quillmark::Framework
{
namespace
{
struct Run
{
    Delegate<void()> Action; // none once the timer has ended
    int32_t Count = 0;       // how often it was due
    int32_t Total = 0;
    float Interval = 0;
    double Left = 0; // of it, once the time that is awaited has come
    bool IsReal = false;
};

constexpr float NEVER = std::numeric_limits<float>::infinity();
constexpr float LONGEST = 16; // seconds: larger sums lose parts of frames, so longer times are awaited in pieces

// The timers by number, a place in each list. What every frame touches lies close together; ended timers stay until the
// next step, so that none moves while actions run.
std::vector<int32_t> ids;
std::vector<float> times, intervals, scales;
std::vector<Run> runs;
std::vector<int32_t> realIds; // of those that go by real time
int32_t lastId = 0;
bool hasEnded = false;

/// Its place, or -1 if it has ended.
ptrdiff_t Find(int32_t aId)
{
    const auto found = std::ranges::lower_bound(ids, aId);
    const ptrdiff_t place = found - ids.begin();
    return found != ids.end() && *found == aId && runs[size_t(place)].Action ? place : -1;
}

void Await(size_t aPlace, double aSeconds)
{
    intervals[aPlace] = float(std::min(aSeconds, double(LONGEST)));
    runs[aPlace].Left = aSeconds - double(intervals[aPlace]);
}

void End(size_t aPlace)
{
    runs[aPlace].Action = nullptr;
    intervals[aPlace] = NEVER;
    hasEnded = true;
}

void Sweep()
{
    size_t kept = 0;
    for (size_t i = 0; i < ids.size(); ++i)
    {
        if (!runs[i].Action) continue;
        if (kept != i)
        {
            ids[kept] = ids[i], times[kept] = times[i], intervals[kept] = intervals[i], scales[kept] = scales[i];
            runs[kept] = std::move(runs[i]);
        }
        ++kept;
    }
    ids.resize(kept), times.resize(kept), intervals.resize(kept), scales.resize(kept), runs.resize(kept);
    hasEnded = false;
}

/// The timer may have ended when it returns, but is still in its place.
void Trigger(size_t aPlace)
{
    const int32_t id = ids[aPlace];
    const Delegate<void()> action = runs[aPlace].Action; // a copy, for the action may end its own timer
    try
    {
        action();
    }
    catch (const std::exception &error)
    {
        Log::Warn("exception while executing timer:\n" + std::string(error.what()));
    }
    // Only now, since the action may have made the lists grow.
    const Run &run = runs[aPlace];
    if (Find(id) >= 0 && run.Total != Timer::FOREVER && run.Count >= run.Total) End(aPlace);
}
}

int32_t Timer::Execute(const Delegate<void()> &aTimerAction, float aInterval, int32_t aCount, bool aExecuteNow,
                       float aTimeScale)
{
    if (!aTimerAction)
    {
        Log::Warn("executing null action with Timer!");
        return -1;
    }
    MainLoop::Instance();
    static const bool subscribed = (MainLoop::OnUpdateEvent += &Timer::Loop, true);
    (void)subscribed;

    const int32_t id = ++lastId;
    ids.push_back(id);
    times.push_back(0);
    intervals.push_back(0);
    scales.push_back(aTimeScale);
    runs.push_back({aTimerAction, aExecuteNow ? 1 : 0, aCount, aInterval});
    Await(ids.size() - 1, aInterval);
    if (aExecuteNow) Trigger(ids.size() - 1);
    return id;
}

int32_t Timer::ExecuteInRealTime(const Delegate<void()> &aTimerAction, float aInterval, int32_t aCount)
{
    const int32_t id = Execute(aTimerAction, aInterval, aCount);
    if (id < 0) return id;
    runs.back().IsReal = true;
    realIds.push_back(id);
    return id;
}

void Timer::Cancel(int32_t aTimerId)
{
    if (const ptrdiff_t place = Find(aTimerId); place >= 0) End(size_t(place));
}

void Timer::SetTimeScale(int32_t aTimerId, float aTimeScale)
{
    if (const ptrdiff_t place = Find(aTimerId); place >= 0) scales[size_t(place)] = aTimeScale;
}

void Timer::Clear()
{
    for (size_t i = 0; i < ids.size(); ++i) End(i);
}

void Timer::Loop(float aDeltaTime)
{
    if (hasEnded) Sweep();

    static std::vector<uint32_t> due; // one list serves: no action can call this function
    due.clear();
    const size_t count = ids.size(); // timers that the actions make wait for the next frame
    constexpr size_t BLOCK = 256;    // in most there is nothing due, which is found out many timers at a time
    float before[BLOCK];
    for (size_t begin = 0; begin < count; begin += BLOCK)
    {
        const size_t length = std::min(BLOCK, count - begin);
        float *const time = &times[begin];
        const float *const interval = &intervals[begin], *const scale = &scales[begin];
        int32_t found = 0;
        for (size_t i = 0; i < length; ++i)
        {
            before[i] = time[i];
            found |= time[i] >= interval[i];
            time[i] += scale[i] * aDeltaTime;
        }
        for (size_t i = 0; found && i < length; ++i)
            if (before[i] >= interval[i]) due.push_back(uint32_t(begin + i));
    }
    const float realTime = Time::UnscaledDelta();
    std::erase_if(realIds,
                  [&](int32_t aId)
                  {
                      const ptrdiff_t place = Find(aId);
                      if (place >= 0) times[size_t(place)] += scales[size_t(place)] * (realTime - aDeltaTime);
                      return place < 0;
                  });
    for (const uint32_t place : due)
    {
        Run &run = runs[place];
        const float passed = run.IsReal ? realTime : aDeltaTime;
        // A fast timer may have come much further than this piece. What this frame adds counts from the next one on.
        if (const double left = run.Left + LONGEST - times[place]; run.Left > 0 && left > -scales[place] * passed)
        {
            times[place] = 0;
            Await(place, left);
            continue;
        }
        if (run.Action.IsGone()) End(place); // the object that the action belongs to has ended
        if (!run.Action) continue;           // ended just now, or by an earlier action
        Await(place, run.Interval);
        if (run.Count < FOREVER) ++run.Count;
        if (run.Count <= run.Total) Trigger(place);
        times[place] = scales[place] * passed; // only now, since the action may have changed the scale
    }
}
}
