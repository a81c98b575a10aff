#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <utility>

/// How fast all connections together load, and how fast they may. From any thread.
class Pace
{
public:
    std::atomic<uint32_t> Most = 0; // bytes a second; 0 for any

    /// Counts what has come. False if that was too early: ask again.
    bool Takes(size_t aBytes)
    {
        constexpr double LATEST = 0.1; // seconds by which a thread may oversleep
        const std::lock_guard lock(mMutex);
        mAhead = Most ? std::max(mAhead - Most * SecondsSince(mLast), -LATEST * Most) : 0;
        mLast = Clock::now();
        if (mAhead > 0) return false;
        Measure(); // also if nobody asks for the speed: then it is known to who asks at last
        mAhead += double(aBytes);
        mCounted += double(aBytes);
        return true;
    }
    /// Bytes a second, of late.
    int32_t Speed()
    {
        const std::lock_guard lock(mMutex);
        Measure();
        return mSpeed;
    }

private:
    using Clock = std::chrono::steady_clock;
    static double SecondsSince(Clock::time_point aTime)
    {
        return std::chrono::duration<double>(Clock::now() - aTime).count();
    }
    void Measure()
    {
        constexpr double PERIOD = 0.5; // seconds
        const double time = SecondsSince(mCountedSince);
        if (time < PERIOD) return;
        mSpeed = int32_t(std::min<double>(std::exchange(mCounted, 0) / time, INT32_MAX));
        mCountedSince = Clock::now();
    }

    std::mutex mMutex;
    double mAhead = 0; // bytes that came before their time
    double mCounted = 0;
    int32_t mSpeed = 0;
    Clock::time_point mLast, mCountedSince;
};
