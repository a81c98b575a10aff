/*
 * Writes bytes as hexadecimal text, the high half first: 0x0A becomes "0a".
 */
#include "engine/coding/Hex.h"

#include <cstdint>

std::string Engine::ToHex(std::string_view aBytes)
{
    constexpr char DIGITS[] = "0123456789abcdef";
    std::string text;
    text.reserve(aBytes.size() * 2);
    for (const char byte : aBytes)
    {
        // Unsigned, or bytes from 0x80 on could give a negative index.
        text += DIGITS[uint8_t(byte) >> 4];
        text += DIGITS[uint8_t(byte) & 15];
    }
    return text;
}
