#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdint>

/// How fast all connections together load, and how fast they may.
class Pace
{
public:
    /// Whether more may come now.
    bool Allows() const { return mMost == 0 || mAhead <= 0; }
    void Count(int64_t aBytes)
    {
        mCounted += aBytes;
        mAhead += double(aBytes);
    }

    /// Again and again: what came before its time becomes due. From now on, so many bytes a second may come; 0 for any.
    void Advance(uint32_t aMost)
    {
        constexpr double LATEST = 0.1, COUNTING = 0.5; // seconds
        const auto now = Clock::now();
        const double most = mMost;
        mAhead = mMost ? std::max(mAhead - most * Seconds(now - mLast), -most * LATEST) : 0;
        mMost = aMost;
        mLast = now;
        const double counted = Seconds(now - mCountedSince);
        if (counted < COUNTING) return;
        mSpeed = int32_t(std::min<double>(double(mCounted) / counted, INT32_MAX));
        mCounted = 0;
        mCountedSince = now;
    }
    /// Bytes a second, of late. From any thread.
    int32_t Speed() const { return mSpeed; }

private:
    using Clock = std::chrono::steady_clock;
    static double Seconds(Clock::duration aTime) { return std::chrono::duration<double>(aTime).count(); }

    uint32_t mMost = 0;
    double mAhead = 0; // bytes that came before their time
    int64_t mCounted = 0;
    std::atomic<int32_t> mSpeed = 0;
    Clock::time_point mLast = Clock::now(), mCountedSince = mLast;
};
