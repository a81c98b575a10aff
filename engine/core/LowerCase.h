#pragma once

#include <string>

namespace Engine
{
/// In lower case, as far as ASCII goes; other letters stay.
inline std::string ToLower(std::string aText)
{
    for (char &letter : aText)
        if (letter >= 'A' && letter <= 'Z') letter = char(letter + ('a' - 'A'));
    return aText;
}
}
