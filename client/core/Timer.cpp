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
    float Interval = 0, Scale = 1;
    bool IsReal = false;
    double Left = 0; // seconds until it is due, while it is halted
};

double now = 0; // game time of all steps

// The timers by number, a place in each list. Ended timers stay until the next step, so that none moves while actions
// run.
std::vector<int32_t> ids;
std::vector<double> dues; // when each is due, by `now`: all that most frames look at
std::vector<Run> runs;
std::vector<int32_t> realIds; // of those that go by real time
int32_t lastId = 0;
bool hasEnded = false;

/// The timer's place, or -1 if it has ended.
ptrdiff_t Find(int32_t aId)
{
    const auto found = std::ranges::lower_bound(ids, aId);
    const ptrdiff_t place = found - ids.begin();
    return found != ids.end() && *found == aId && runs[size_t(place)].Action ? place : -1;
}

/// Has the timer come due after so many seconds of its own time.
void Await(size_t aPlace, double aSeconds)
{
    Run &run = runs[aPlace];
    run.Left = aSeconds;
    dues[aPlace] = run.Scale > 0 ? now + aSeconds / double(run.Scale) : std::numeric_limits<double>::infinity();
}

void End(size_t aPlace)
{
    runs[aPlace].Action = nullptr;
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
            ids[kept] = ids[i];
            dues[kept] = dues[i];
            runs[kept] = std::move(runs[i]);
        }
        ++kept;
    }
    ids.resize(kept);
    dues.resize(kept);
    runs.resize(kept);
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
    dues.push_back(0);
    runs.push_back({aTimerAction, aExecuteNow ? 1 : 0, aCount, aInterval, aTimeScale});
    Await(ids.size() - 1, double(aInterval));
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
    const ptrdiff_t place = Find(aTimerId);
    if (place < 0) return;
    Run &run = runs[size_t(place)];
    const double left = run.Scale > 0 ? (dues[size_t(place)] - now) * double(run.Scale) : run.Left;
    run.Scale = aTimeScale;
    Await(size_t(place), left);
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
    const double latest = now + Time::TOLERANCE;
    constexpr size_t BLOCK = 256; // in most there is nothing due, which is found out many timers at a time
    for (size_t begin = 0; begin < dues.size(); begin += BLOCK)
    {
        const size_t end = std::min(begin + BLOCK, dues.size());
        int64_t found = 0;
        for (size_t i = begin; i < end; ++i) found |= dues[i] <= latest;
        for (size_t i = begin; found && i < end; ++i)
            if (dues[i] <= latest) due.push_back(uint32_t(i));
    }

    const double gameTime = double(aDeltaTime), realTime = double(Time::UnscaledDelta());
    now += gameTime;
    std::erase_if(realIds,
                  [&](int32_t aId)
                  {
                      const ptrdiff_t place = Find(aId);
                      if (place >= 0) dues[size_t(place)] -= realTime - gameTime;
                      return place < 0;
                  });
    for (const uint32_t place : due)
    {
        Run &run = runs[place];
        if (run.Action.IsGone()) End(place); // the object that the action belongs to has ended
        if (!run.Action) continue;           // ended just now, or by an earlier action
        const double interval = double(run.Interval), passed = run.IsReal ? realTime : gameTime;
        if (run.Count < FOREVER) ++run.Count;
        if (run.Count <= run.Total) Trigger(place);
        Await(place, interval); // only now: the action may have changed the scale
        dues[place] -= passed;  // this frame counts
    }
}
}
