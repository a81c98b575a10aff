#pragma once

#include <algorithm>
#include <string_view>

namespace Engine
{
/// Without the blanks and line breaks around it.
inline std::string_view Trimmed(std::string_view aText)
{
    constexpr std::string_view BLANKS = " \t\r\n\v\f";
    aText.remove_prefix(std::min(aText.find_first_not_of(BLANKS), aText.size()));
    return aText.substr(0, aText.find_last_not_of(BLANKS) + 1);
}
}
