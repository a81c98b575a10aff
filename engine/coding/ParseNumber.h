#pragma once

#include <charconv>
#include <cmath>
#include <iterator>
#include <optional>
#include <string_view>

namespace Engine
{
/// The number that a text is, from its first character to its last; none if it is another thing, or too large.
template <class T>
std::optional<T> ParseNumber(std::string_view aText)
{
    T number = 0;
    const auto [end, error] = std::from_chars(aText.data(), aText.data() + aText.size(), number);
    if (error != std::errc() || end != aText.data() + aText.size() || !std::isfinite(double(number))) return {};
    return number;
}

/// The number that people write for a float: 0.1, and not 0.10000000149. It has as many digits as it takes to tell this
/// float from all others, or so many at most.
inline double AsWritten(float aNumber, int aDigits = 0)
{
    char text[64];
    const char *end = aDigits > 0
                          ? std::to_chars(text, std::end(text), aNumber, std::chars_format::general, aDigits).ptr
                          : std::to_chars(text, std::end(text), aNumber).ptr;
    return ParseNumber<double>({text, end}).value_or(aNumber);
}
}
