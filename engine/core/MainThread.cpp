#include "engine/core/MainThread.h"

#include "engine/core/Console.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <thread>

namespace Engine
{
namespace
{
const std::thread::id mainThread = std::this_thread::get_id();

std::mutex mutex;
int64_t lastNumber = 0;
std::map<std::pair<double, int64_t>, std::function<void()>> posted; // by time due, then in the order of posting
}

bool MainThread::IsCurrent() { return mainThread == std::this_thread::get_id(); }

int64_t MainThread::Post(std::function<void()> aFunction, double aDelay)
{
    // What is due at once keeps the order of posting, whatever the clock says.
    const double due = aDelay > 0 ? Time::Real() + aDelay : 0;
    std::lock_guard lock(mutex);
    posted.emplace(std::pair(due, ++lastNumber), std::move(aFunction));
    return lastNumber;
}

void MainThread::Cancel(int64_t aPosted)
{
    decltype(posted)::node_type cancelled; // it ends after the lock, since what it holds may post or cancel in turn
    std::lock_guard lock(mutex);
    const auto found = std::ranges::find(posted, aPosted, [](const auto &aEntry) { return aEntry.first.second; });
    if (found != posted.end()) cancelled = posted.extract(found);
}

void MainThread::Run()
{
    const double now = Time::Real();
    std::unique_lock lock(mutex);
    const int64_t newest = lastNumber; // what is posted meanwhile waits for the next frame
    for (;;)
    {
        const auto next =
            std::ranges::find_if(posted, [&](const auto &aEntry) { return aEntry.first.second <= newest; });
        if (next == posted.end() || next->first.first > now) return;
        auto work = posted.extract(next);
        lock.unlock();
        Guard("work posted to the main thread", work.mapped());
        work = {}; // what it holds may post in turn: see `Cancel`
        lock.lock();
    }
}
}
