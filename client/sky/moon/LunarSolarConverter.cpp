/*
 * Finds the lunar date of a solar one by counting days. SolarToInt numbers the days, a search in
 * solar_1_1 finds the last lunar new year up to that day, and the bits of lunar_month_days at the
 * same index tell how to count off the months.
 */
#include "client/sky/moon/LunarSolarConverter.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

static const auto solars = Describe<Solar>("Solar")
                               .Constructor<int32_t, int32_t, int32_t>()
                               .Members<&Solar::solarDay, &Solar::solarMonth, &Solar::solarYear>();
static const auto lunars =
    Describe<Lunar>("Lunar").Members<&Lunar::isLeap, &Lunar::lunarDay, &Lunar::lunarMonth, &Lunar::lunarYear>();
static const auto description = Describe<LunarSolarConverter>("LunarSolarConverter")
                                    .Members<&LunarSolarConverter::SolarToLunar, &LunarSolarConverter::SolarToInt>();

int64_t LunarSolarConverter::SolarToInt(int64_t y, int64_t m, int64_t d)
{
    m = (m + 9) % 12; // from March on, so that a leap day is the last one
    // January and February, now 10 and 11, belong to the year before.
    y -= m / 10;
    // (306 * m + 5) / 10 is the number of days before month m: 31 for April (1), 61 for May (2).
    return 365 * y + y / 4 - y / 100 + y / 400 + (306 * m + 5) / 10 + d - 1;
}

Lunar LunarSolarConverter::SolarToLunar(const Solar &solar)
{
    const auto newYear = [](int32_t aPacked) { return SolarToInt(aPacked >> 9, aPacked >> 5 & 15, aPacked & 31); };
    static const int64_t begin = newYear(solar_1_1[1]), end = SolarToInt(2112, 1, 29);

    // Beyond the tables, the moon is as some times 19 years before or after, when as many months have gone by.
    constexpr double CYCLE = 235 * 29.530589;
    int64_t day = SolarToInt(solar.solarYear, solar.solarMonth, solar.solarDay);
    const double cycles = day < begin  ? std::ceil(double(begin - day) / CYCLE)
                          : day >= end ? -std::ceil(double(day - end + 1) / CYCLE)
                                       : 0;
    // A day just before the tables moves 6940 days on; the year is set back by 19 for each cycle
    // at the end.
    day += std::llround(cycles * CYCLE);

    // Entry 0 holds the first year, not a date, so the search skips it.
    const auto next = std::ranges::upper_bound(solar_1_1.begin() + 1, solar_1_1.end(), day, {}, newYear);
    const auto index = size_t(next - solar_1_1.begin() - 1);
    const int32_t lengths = lunar_month_days[index], leap = lengths >> 13;
    int32_t left = int32_t(day - newYear(solar_1_1[index])), month = 1;
    // Bit 12 is the first month, and a set bit means 30 days. What is left after twelve months
    // falls into the thirteenth.
    for (int32_t bit = 12; bit > 0; --bit, ++month)
    {
        const int32_t length = 29 + (lengths >> bit & 1);
        if (left < length) break;
        left -= length;
    }
    // A leap month follows the one whose number it repeats: with leap 4, the fifth is the leap
    // month 4 and the sixth is month 5.
    const bool isAfterLeap = leap != 0 && month > leap;
    return {isAfterLeap && month == leap + 1, left + 1, month - isAfterLeap,
            int32_t(solar_1_1[0] + int64_t(index) - int64_t(cycles) * 19)};
}
