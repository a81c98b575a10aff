#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine
{
/// Stands for a byte that is no part of proper UTF-8.
constexpr char32_t NO_CHARACTER = 0x110000;

/// Reads a character of UTF-8, of which there is at least a byte, and moves on behind it.
inline char32_t NextCharacter(const char *&aAt, const char *aEnd)
{
    const auto first = uint8_t(*aAt++);
    if (first < 0x80) return first;

    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4 || aEnd - aAt < more) return NO_CHARACTER;
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i)
    {
        if ((uint8_t(aAt[i]) & 0xC0) != 0x80) return NO_CHARACTER;
        character = character << 6 | (uint8_t(aAt[i]) & 0x3F);
    }
    constexpr char32_t LEAST[] = {0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = character >= 0xD800 && character < 0xE000;
    if (character < LEAST[more] || isSurrogate || character >= NO_CHARACTER) return NO_CHARACTER;
    aAt += more;
    return character;
}

std::string ToUtf8(char32_t aCharacter);

/// How many characters there are, bytes that are none included.
size_t CountCharacters(std::string_view aText);
/// Where the character of that number begins, or the text's end.
size_t FindCharacter(std::string_view aText, size_t aNumber);
}
