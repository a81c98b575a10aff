/*
 * Runs jobs on a crew of threads that share one queue under a mutex. A job's atomic state decides
 * who does the work: whoever moves it from WAITING to RUNNING, be it a thread or the caller of
 * Finish. Drop makes the same move but goes on to DONE without the work, so a thread that takes
 * the job later passes it by.
 */
#include "engine/core/Task.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine
{
namespace
{
/// The threads and what waits for them. Ends with the program.
class Crew
{
public:
    Crew()
    {
        const uint32_t cores = std::thread::hardware_concurrency();
        // With 8 cores this makes 7 threads, with 16 it makes 8; where the number is unknown, and
        // given as 0, one.
        mThreads.resize(std::clamp(cores, 2u, 9u) - 1); // the main thread has one
        for (std::thread &thread : mThreads) thread = std::thread(&Crew::Work, this);
    }
    ~Crew()
    {
        {
            std::lock_guard lock(mMutex);
            mEnding = true;
        }
        mChanged.notify_all();
        for (std::thread &thread : mThreads) thread.join();
    }

    void Add(std::shared_ptr<Job> aJob, int32_t aPriority)
    {
        {
            std::lock_guard lock(mMutex);
            mJobs.emplace(aPriority, std::move(aJob));
        }
        mChanged.notify_one();
    }

private:
    void Work()
    {
        std::unique_lock lock(mMutex);
        while (true)
        {
            mChanged.wait(lock, [this] { return mEnding || !mJobs.empty(); });
            // Jobs still queued at the end are let go unrun.
            if (mEnding) return;
            auto next = mJobs.extract(mJobs.begin());
            lock.unlock();
            next.mapped()->Run();
            next = {}; // what it holds ends outside the lock
            lock.lock();
        }
    }

    std::mutex mMutex;
    std::condition_variable mChanged;
    std::multimap<int32_t, std::shared_ptr<Job>, std::greater<>> mJobs;
    bool mEnding = false;
    std::vector<std::thread> mThreads;
};
}

void Job::Post(std::shared_ptr<Job> aJob, int32_t aPriority)
{
    static Crew crew;
    crew.Add(std::move(aJob), aPriority);
}

bool Job::Begin()
{
    EState expected = EState::WAITING;
    return mState.compare_exchange_strong(expected, EState::RUNNING);
}

void Job::End()
{
    // Comes before DONE, so that what the work holds is gone when a waiting thread goes on.
    mWork = nullptr;
    mState = EState::DONE;
    mState.notify_all();
}

void Job::Run()
{
    if (!Begin()) return;
    mWork();
    End();
}

void Job::Finish()
{
    Run();
    mState.wait(EState::RUNNING);
}

void Job::Drop()
{
    if (Begin()) End();
    else mState.wait(EState::RUNNING);
}
}
