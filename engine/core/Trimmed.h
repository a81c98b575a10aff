#pragma once

#include <algorithm>
#include <string_view>

namespace Engine
{
/// Without the blanks and line breaks around it, also the wide blanks that one writes between Chinese letters.
inline std::string_view Trimmed(std::string_view aText)
{
    constexpr std::string_view BLANKS = " \t\r\n\v\f", WIDE = "\u3000";
    for (;;)
    {
        aText.remove_prefix(std::min(aText.find_first_not_of(BLANKS), aText.size()));
        aText = aText.substr(0, aText.find_last_not_of(BLANKS) + 1);
        if (aText.starts_with(WIDE)) aText.remove_prefix(WIDE.size());
        else if (aText.ends_with(WIDE)) aText.remove_suffix(WIDE.size());
        else return aText;
    }
}
}
