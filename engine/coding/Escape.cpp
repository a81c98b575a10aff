/*
 * Copies letters, digits and the signs in aPlain, and writes any other byte as % and two digits,
 * so a character of two UTF-8 bytes becomes two such groups.
 */
#include "engine/coding/Escape.h"

#include <cstdint>

std::string Engine::Escape(std::string_view aText, std::string_view aPlain)
{
    constexpr char DIGITS[] = "0123456789ABCDEF";
    constexpr std::string_view ALWAYS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string escaped;
    for (const char letter : aText)
        if (ALWAYS.find(letter) != ALWAYS.npos || aPlain.find(letter) != aPlain.npos) escaped += letter;
        else escaped += {'%', DIGITS[uint8_t(letter) >> 4], DIGITS[letter & 15]};
    return escaped;
}
