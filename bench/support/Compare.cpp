/*
 * Times two functions in alternating rounds and judges by the median of the rounds' ratios, so a
 * slow spell that covers both halves of a round hardly counts. TimesFor first settles how many
 * calls make up one measurement of each.
 */
#include "support/Compare.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <vector>

namespace
{
using Clock = std::chrono::steady_clock;

double SecondsFor(const std::function<void()> &aWork, int aTimes)
{
    const auto start = Clock::now();
    for (int i = 0; i < aTimes; ++i) aWork();
    return std::chrono::duration<double>(Clock::now() - start).count() / aTimes;
}

/// How often to repeat the work for some 10 ms of it.
int TimesFor(const std::function<void()> &aWork)
{
    aWork();
    // The call above warms up, the one here is timed: 3 ms give ceil(3.33) = 4 repeats, and
    // anything from 10 ms on gives 1.
    return std::clamp(int(std::ceil(0.01 / SecondsFor(aWork, 1))), 1, 1'000'000);
}

// Reorders the caller's values. Compare can afford that, as its ratios are already taken.
double Median(std::vector<double> &aValues)
{
    std::nth_element(aValues.begin(), aValues.begin() + long(aValues.size() / 2), aValues.end());
    return aValues[aValues.size() / 2];
}
}

bool Compare(const Comparison &aComparison)
{
    constexpr int ROUNDS = 15;
    const int oursTimes = TimesFor(aComparison.Ours), boundTimes = TimesFor(aComparison.Bound);
    std::vector<double> ours, bound, ratios;
    for (int round = 0; round < ROUNDS; ++round)
    {
        ours.push_back(SecondsFor(aComparison.Ours, oursTimes));
        bound.push_back(SecondsFor(aComparison.Bound, boundTimes));
        ratios.push_back(ours.back() / bound.back());
    }
    // Turns seconds per call into nanoseconds per work: 0.002 s with a count of 100 are 20,000 ns.
    const double ratio = Median(ratios), scale = 1e9 / aComparison.Count;
    const bool reached = ratio <= aComparison.Aim;
    std::printf("%-48s %10.1f ns, %s %10.1f ns: %.2f times (aim %.2f%s)\n", aComparison.Work.c_str(),
                Median(ours) * scale, aComparison.BoundName.c_str(), Median(bound) * scale, ratio, aComparison.Aim,
                reached ? "" : ", missed");
    return reached;
}
