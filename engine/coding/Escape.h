#pragma once

#include <string>
#include <string_view>

namespace Engine
{
/// "%2F" in place of each sign but letters, digits and the given ones, as addresses and web forms have it.
std::string Escape(std::string_view aText, std::string_view aPlain);
}
