#pragma once

#include <array>
#include <cstdint>

/// A date as most of the world counts.
struct Solar
{
    Solar() = default;
    Solar(int32_t day, int32_t month, int32_t year) : solarDay(day), solarMonth(month), solarYear(year) {}

    int32_t solarDay = 1, solarMonth = 1, solarYear = 1;
};

/// A date of the Chinese calendar, whose months begin with the new moon.
struct Lunar
{
    /// The month is there a second time.
    bool isLeap = false;
    int32_t lunarDay = 1, lunarMonth = 1, lunarYear = 1;
};

/// Knows the lunar years from 1888 to 2111. Before and after them, the day may be one off.
class LunarSolarConverter
{
public:
    static Lunar SolarToLunar(const Solar &solar);
    /// Days from one date to another are the difference of their numbers.
    static int64_t SolarToInt(int64_t y, int64_t m, int64_t d);

private:
    // Both begin with the year before the first one.
    static const std::array<int32_t, 225> solar_1_1;        // new year: year * 512 + month * 32 + day
    static const std::array<int32_t, 225> lunar_month_days; // bit 12 - k: month k has 30 days; above, the leap month
};
