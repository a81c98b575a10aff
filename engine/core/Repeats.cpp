/*
 * Counts how often a text comes, by the hash of what follows its time, and returns it the first
 * time and a short note at each further power of ten; a pause of over a second starts the count
 * anew.
 */
#include "engine/core/Repeats.h"

#include "engine/core/Time.h"

#include <algorithm>

namespace Engine
{
namespace
{
// Must not be given 0, which would keep the loop going forever; Take counts up before it asks.
bool IsPowerOfTen(int64_t aNumber)
{
    while (aNumber % 10 == 0) aNumber /= 10;
    return aNumber == 1;
}
}

std::optional<std::string> Repeats::Take(std::string_view aText)
{
    constexpr size_t MOST = 1000; // texts; errors with a number that always changes would take ever more room
    if (mAll.size() > MOST) mAll.clear();

    Repeated &repeated = mAll[std::hash<std::string_view>()(WithoutTime(aText))];
    const double now = Time::Real();
    if (now - repeated.Last > 1) repeated.Count = 0;
    repeated.Last = now;
    ++repeated.Count;
    if (!IsPowerOfTen(repeated.Count)) return std::nullopt;
    if (repeated.Count == 1) return std::string(aText);
    return std::to_string(repeated.Count) + " times: " + std::string(aText.substr(0, aText.find('\n')));
}

std::string_view Repeats::WithoutTime(std::string_view aText)
{
    const size_t end = aText.find_first_not_of("0123456789-/:. ", 1);
    const bool isNumber = end < aText.size() && aText[0] == '[' && aText[end] == ']';
    const bool isTime = isNumber && std::ranges::count(aText.substr(0, end), ':') == 2; // not [10.0.0.1:80] nor [3:4]
    return aText.substr(isTime ? end + 1 : 0);
}
}
