/*
 * Turns frame times into a ready-made text: the mean of the last four rates becomes an index into
 * the strings, and longer averages add up that index's whole frames.
 */
#include "client/console/FrameRate.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Quillmark::Tools
{
FrameRate::FrameRate()
{
    for (size_t i = 0; i < mTexts.size(); ++i) mTexts[i] = std::to_string(i / 2) + (i % 2 ? ".5" : ".0");
}

bool FrameRate::Take(double aTime)
{
    const double before = std::exchange(mTime, aTime);
    if (before < 0) return false;
    mLatest = (mLatest + 1) % mRates.size();
    mRates[mLatest] = 1 / (aTime - before); // infinite for two frames at the same time
    // Rates of 60, 60, 59 and 60 give 119.5 steps, so index 119, "59.5".
    const double steps = std::accumulate(mRates.begin(), mRates.end(), 0.0) / double(mRates.size()) * 2;
    mIndex = size_t(std::clamp(steps, 0.0, double(STEPS - 1)));
    return true;
}

void FrameRate::AddToAverage()
{
    mSum += int64_t(mIndex / 2);
    mAverage = mSum / ++mCount;
}
}
