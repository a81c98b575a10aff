#pragma once

#include <string>
#include <string_view>

namespace Engine
{
/// Two lower-case digits for each byte.
std::string ToHex(std::string_view aBytes);
}
