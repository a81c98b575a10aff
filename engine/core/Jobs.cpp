#include "engine/core/Jobs.h"

#include "engine/core/Console.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine
{
/// The numbers are handed out in chunks to whoever asks next.
struct Jobs::Work
{
    Work(size_t aCount, size_t aChunk, std::function<void(size_t, size_t)> aFunction)
        : Function(std::move(aFunction)), Count(aCount), Chunk(aChunk), Left(uint32_t((aCount + aChunk - 1) / aChunk))
    {
    }

    std::function<void(size_t, size_t)> Function;
    const size_t Count, Chunk;
    std::atomic<size_t> Next = 0;
    std::atomic<uint32_t> Left; // chunks that are not done; of the size that threads can wait on directly
    std::atomic<bool> Failed = false;
    std::exception_ptr Error; // of the call that set Failed

    bool HasMore() const { return Next < Count; }

    void Help()
    {
        for (size_t begin; (begin = Next.fetch_add(Chunk)) < Count;)
        {
            try
            {
                if (!Failed) Function(begin, std::min(begin + Chunk, Count));
            }
            catch (...)
            {
                if (!Failed.exchange(true)) Error = std::current_exception();
            }
            if (--Left == 0) Left.notify_all();
        }
    }
};

class Jobs::Pool
{
public:
    static Pool &Instance()
    {
        static Pool pool;
        return pool;
    }

    size_t ThreadCount() const { return mThreads.size(); }

    void Add(std::shared_ptr<Work> aWork)
    {
        {
            std::lock_guard lock(mMutex);
            mOpen.push_back(std::move(aWork));
        }
        mAdded.notify_one();
    }

private:
    Pool()
    {
        const unsigned cores = std::max(std::thread::hardware_concurrency(), 2u); // one is left to those who wait
        for (unsigned i = 1; i < cores; ++i)
            mThreads.emplace_back([this](const std::stop_token &aStop) { Run(aStop); });
    }

    void Run(const std::stop_token &aStop)
    {
        while (const std::shared_ptr<Work> work = Next(aStop))
        {
            mAdded.notify_one(); // to wake a thread takes long, so each wakes the next one
            work->Help();
        }
    }

    /// None when the program ends.
    std::shared_ptr<Work> Next(const std::stop_token &aStop)
    {
        std::unique_lock lock(mMutex);
        const auto hasWork = [this]
        {
            while (!mOpen.empty() && !mOpen.front()->HasMore()) mOpen.pop_front();
            return !mOpen.empty();
        };
        return mAdded.wait(lock, aStop, hasWork) ? mOpen.front() : nullptr;
    }

    std::mutex mMutex;
    std::condition_variable_any mAdded;
    std::deque<std::shared_ptr<Work>> mOpen;
    std::vector<std::jthread> mThreads; // the last, so that they end before the rest
};

Jobs::Jobs(size_t aCount, std::function<void(size_t, size_t)> aFunction)
{
    if (aCount == 0) return;
    constexpr size_t CHUNKS_EACH = 4; // so that a slow thread does not keep the others waiting
    Pool &pool = Pool::Instance();
    const size_t chunk = aCount / (pool.ThreadCount() * CHUNKS_EACH) + 1;
    mWork = std::make_shared<Work>(aCount, chunk, std::move(aFunction));
    pool.Add(mWork);
}

Jobs::~Jobs()
{
    Guard("a job that ended before anybody waited for it", [this] { Wait(); });
}

void Jobs::Wait()
{
    if (!mWork) return;
    const std::shared_ptr<Work> work = std::move(mWork);
    work->Help();
    while (const uint32_t left = work->Left) work->Left.wait(left);
    // Other threads may still hold the work for a moment, but what came with it ends on this one.
    work->Function = nullptr;
    if (work->Error) std::rethrow_exception(std::exchange(work->Error, nullptr));
}
}
