#include "client/update/SpeedMeter.h"

#include "engine/core/Time.h"

#include <cstdio>

namespace Quillmark::Game
{
void SpeedMeter::Follow(int64_t aBytes)
{
    constexpr size_t MOST_SAMPLES = 11; // ten seconds lie between them
    const double now = Engine::Time::UnscaledNow();
    if (!mSamples.empty() && now - mSamples.back().Time < 1) return;
    if (mSamples.size() == MOST_SAMPLES) mSamples.pop_front();
    mSamples.push_back({now, aBytes});
}

std::string SpeedMeter::Text() const
{
    double speed = 0;
    if (mSamples.size() > 1)
    {
        const Sample &first = mSamples.front(), &last = mSamples.back();
        speed = double(last.Bytes - first.Bytes) / (1 << 20) / (last.Time - first.Time);
    }
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", speed);
    return text;
}
}
