#pragma once

#include <string_view>

namespace Engine
{
/// A text without the mark that some editors put in front of UTF-8.
inline std::string_view WithoutByteOrderMark(std::string_view aText)
{
    return aText.substr(aText.starts_with("\xEF\xBB\xBF") ? 3 : 0);
}
}
