/*
 * Checks that Jobs::Run calls a function once for each index below a count, whether or not
 * somebody waits. Wait blocks until the calls are over and throws what one of them threw. The end
 * of a Jobs waits as well, so locals captured by reference must be declared before it.
 */
#include "engine/core/Jobs.h"

#include "support/Console.h"

#include <atomic>
#include <gtest/gtest.h>
#include <numeric>
#include <thread>
#include <vector>

using namespace Engine;

TEST(Jobs, CallOnceForEachNumber)
{
    for (size_t count : {0, 1, 7, 1000, 100'000})
    {
        std::vector<int> calls(count);
        Jobs jobs = Jobs::Run(count, [&](size_t aIndex) { ++calls[aIndex]; });
        jobs.Wait();
        jobs.Wait();
        EXPECT_EQ(calls, std::vector<int>(count, 1));
    }
}

TEST(Jobs, GoOnWhileNobodyWaits)
{
    std::atomic<int> calls = 0;
    Jobs jobs = Jobs::Run(100, [&](size_t) { ++calls; });
    while (calls < 100) std::this_thread::yield();
}

TEST(Jobs, MayHaveJobsOfTheirOwn)
{
    std::vector<size_t> sums(100);
    {
        // Nobody calls Wait on this one: the end of the block does the waiting, and only then may
        // sums be read.
        const Jobs jobs = Jobs::Run(sums.size(),
                                    [&](size_t aIndex)
                                    {
                                        std::vector<size_t> parts(aIndex);
                                        Jobs::Run(aIndex, [&](size_t aPart) { parts[aPart] = aPart; }).Wait();
                                        sums[aIndex] = std::accumulate(parts.begin(), parts.end(), size_t(0));
                                    });
    }
    // The sum of 0 to i - 1: for i = 4, 10 - 4 = 6.
    for (size_t i = 0; i < sums.size(); ++i) EXPECT_EQ(sums[i], i * (i + 1) / 2 - i);
}

TEST(Jobs, ThatFailTellWhoeverWaits)
{
    const auto fail = [held = std::make_shared<int>()](size_t aIndex)
    {
        if (aIndex == 500) throw std::runtime_error("it broke");
    };
    Jobs jobs = Jobs::Run(1000, fail);
    EXPECT_THROW(jobs.Wait(), std::runtime_error);
    // The first Wait took the failure with it.
    EXPECT_NO_THROW(jobs.Wait());

    const ExpectedLine line("it broke");
    (void)Jobs::Run(1000, fail);
}
