/*
 * Holds work in two lists behind one mutex: other threads fill them, and the main thread's updates
 * run what is due. `OnCreate` opens the lists, `OnDisable` closes and empties them. The clock is
 * copied into `now` at each update, so that due times can be reckoned on other threads.
 */
#include "client/sdk/SDKLoom.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <mutex>

using namespace Engine;

static const auto description = Describe<SDKLoom, Component>("SDKLoom");

namespace
{
struct Queued
{
    SDKLoom::Action Action;
    Value Param;
    double Time = 0; // when it is due
};

std::mutex mutex;
std::vector<Queued> immediate, delayed;
double now = 0; // other threads can't ask the clock
bool isInitialized = false;
Ref<SDKLoom> instance;

void RunAll(const std::vector<Queued> &aActions)
{
    for (const Queued &one : aActions)
        Guard("work that was queued for the main thread", [&] { one.Action(one.Param); });
}
}

void SDKLoom::Initialize()
{
    if (instance) return;
    SceneObject *object = SceneObject::Make("SDKLoom");
    object->Persist();
    object->Add<SDKLoom>();
}

SDKLoom *SDKLoom::ins()
{
    Initialize();
    return instance.Get();
}

void SDKLoom::QueueOnMainThread(const Action &aAction, const Value &aParam, float aTime)
{
    {
        const std::lock_guard lock(mutex);
        // Checked under the lock, so that nothing slips in after `OnDisable` has emptied the
        // lists. With `now` at 10 and `aTime` at 2.5 it is due at 12.5.
        if (isInitialized) return (aTime == 0 ? immediate : delayed).push_back({aAction, aParam, now + aTime});
    }
    Console::Warn("SDKLoom not init");
}

void SDKLoom::OnCreate()
{
    const std::lock_guard lock(mutex);
    instance = this;
    isInitialized = true;
    now = Time::Now();
}

void SDKLoom::OnDisable()
{
    if (instance != Ref(this)) return;
    std::vector<Queued> lost[2]; // end after the lock, for the end of what they hold may queue something
    const std::lock_guard lock(mutex);
    instance = nullptr;
    isInitialized = false;
    lost[0].swap(immediate);
    lost[1].swap(delayed);
}

void SDKLoom::OnUpdate()
{
    std::vector<Queued> due;
    {
        const std::lock_guard lock(mutex);
        now = Time::Now();
        // Taken out under the lock but run without it: an action may queue more, and would
        // otherwise wait for this mutex for ever.
        due.swap(immediate);
    }
    RunAll(due);

    // What has run must go first, or it would run again with the delayed ones.
    due.clear();
    {
        const std::lock_guard lock(mutex);
        // Stable, so that those due together run in the order they were queued, not by their
        // times.
        const auto later =
            std::stable_partition(delayed.begin(), delayed.end(), [](const Queued &aOne) { return aOne.Time <= now; });
        std::move(delayed.begin(), later, std::back_inserter(due));
        delayed.erase(delayed.begin(), later);
    }
    RunAll(due);
}
