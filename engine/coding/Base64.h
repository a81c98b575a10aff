#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine
{
/// Any bytes as text of A to Z, a to z, 0 to 9, + and /, filled up with = to fours.
std::string ToBase64(std::string_view aBytes);
/// None if the text is no such one.
std::optional<std::string> FromBase64(std::string_view aText);
}
