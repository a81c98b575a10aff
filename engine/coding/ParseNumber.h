#pragma once

#include <charconv>
#include <cmath>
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
}
