#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Native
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

/// None if the text is no proper UTF-8.
std::optional<std::u32string> Characters(std::string_view aText);

/// Characters that count as others: every `Step`th one from the first to the last as the one so much farther on.
struct Folding
{
    char32_t First, Last, Step;
    int32_t Change;
};

/// Capitals fold to small letters, full-width forms to half-width ones, in the order of their numbers.
std::span<const Folding> AllFoldings();

/// What the character counts as; most count as themselves.
char32_t Folded(char32_t aCharacter);
}
