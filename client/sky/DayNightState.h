#pragma once

#include <cstdint>

/// The hours of a sky that have a look of their own. The last two are those of battles.
enum class DayNightState : int32_t
{
    Other,
    Noon,
    Afternoon,
    Day2Night,
    Night,
    Morning,
    Night2Day,
    Battle_Day2Night,
    Battle_Night2Day,
};
