#pragma once

#include "engine/core/Time.h"

#include <cmath>

namespace Engine
{
/// Game time as shaders have it, in seconds. Their numbers have seven digits, so it begins anew before these are too
/// few for a single frame. What repeats doesn't show that, if its speed has up to three decimals, or two within a sine.
inline float ShaderTime()
{
    constexpr double PERIOD = 71'000; // 11,300 times 2 pi
    return float(std::fmod(Time::Now(), PERIOD));
}
}
