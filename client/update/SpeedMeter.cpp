#include "client/update/SpeedMeter.h"

#include "engine/core/Time.h"

#include <algorithm>
#include <cstdio>

namespace Quillmark::Game
{
void SpeedMeter::Follow(int64_t aBytes)
{
    constexpr size_t MOST_SAMPLES = 11; // one a second: from the first to the last it is ten seconds
    const Sample now{Engine::Time::UnscaledNow(), aBytes};
    if (mSamples.empty() || now.Time - mSamples.back().Time >= 1)
    {
        if (mSamples.size() == MOST_SAMPLES) mSamples.pop_front();
        mSamples.push_back(now);
    }
    // Until the first second is over, all that has come by now counts.
    const Sample &first = mSamples.front(), &last = mSamples.size() > 1 ? mSamples.back() : now;
    if (last.Time > first.Time) mSpeed = std::max(0.0, double(last.Bytes - first.Bytes) / (last.Time - first.Time));
}

std::string SpeedMeter::Text() const
{
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", mSpeed / (1 << 20));
    return text;
}
}
