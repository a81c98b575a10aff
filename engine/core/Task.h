#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>

namespace Engine
{
/// A piece of work that runs once, on whichever thread comes to it first. It must not throw; a `Task` may.
class Job
{
public:
    explicit Job(std::function<void()> aWork) : mWork(std::move(aWork)) {}

    /// Hands it to threads beside the main one, as many as the machine can run. Those of higher priority go first,
    /// equal ones in their order.
    static void Post(std::shared_ptr<Job> aJob, int32_t aPriority);

    /// Does the work, unless it has begun or was dropped.
    void Run();
    bool IsDone() const { return mState.load(std::memory_order_acquire) == EState::DONE; }
    /// Until it is done; work that has not begun is done here.
    void Finish();
    /// It will not begin any more. If it has begun already, waits for its end.
    void Drop();

private:
    enum class EState
    {
        WAITING,
        RUNNING,
        DONE,
    };
    bool Begin();
    void End();

    std::function<void()> mWork;
    std::atomic<EState> mState = EState::WAITING;
};

/// A result that is worked out beside the main thread. Ends with the scope: work that has not begun never runs, and
/// what runs is waited for, so that it may use whatever outlives the task.
template <class T>
class Task
{
public:
    explicit Task(std::function<T()> aWork, int32_t aPriority = 0)
        : mOutcome(std::make_unique<Outcome>()),
          mJob(std::make_shared<Job>([outcome = mOutcome.get(), work = std::move(aWork)] { outcome->Take(work); }))
    {
        Job::Post(mJob, aPriority);
    }
    ~Task() { mJob->Drop(); }
    Task(const Task &) = delete;

    bool IsDone() const { return mJob->IsDone(); }
    /// Until it is done; work that has not begun is done here.
    void Wait() { mJob->Finish(); }
    /// Waits for it. Throws what the work threw.
    T &Result()
    {
        Wait();
        if (mOutcome->Error) std::rethrow_exception(mOutcome->Error);
        return *mOutcome->Value;
    }

private:
    struct Outcome
    {
        std::optional<T> Value;
        std::exception_ptr Error;

        void Take(const std::function<T()> &aWork)
        {
            try
            {
                Value.emplace(aWork());
            }
            catch (...)
            {
                Error = std::current_exception();
            }
        }
    };

    std::unique_ptr<Outcome> mOutcome;
    std::shared_ptr<Job> mJob;
};
}
