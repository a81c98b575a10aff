/*
 * Writes characters as UTF-8, and counts and finds them in text by stepping with NextCharacter(),
 * so a broken byte counts as one character.
 */
#include "engine/coding/Utf8.h"

namespace Engine
{
std::string ToUtf8(char32_t aCharacter)
{
    if (aCharacter < 0x80) return {char(aCharacter)};
    // Six bits for each byte that follows: 0x20AC becomes E2 82 AC.
    const auto part = [&](int aShift) { return char(0x80 | (aCharacter >> aShift & 0x3F)); };
    if (aCharacter < 0x800) return {char(0xC0 | aCharacter >> 6), part(0)};
    if (aCharacter < 0x10000) return {char(0xE0 | aCharacter >> 12), part(6), part(0)};
    return {char(0xF0 | aCharacter >> 18), part(12), part(6), part(0)};
}

size_t CountCharacters(std::string_view aText)
{
    size_t count = 0;
    const char *const end = aText.data() + aText.size();
    for (const char *at = aText.data(); at != end; ++count) NextCharacter(at, end);
    return count;
}

size_t FindCharacter(std::string_view aText, size_t aNumber)
{
    const char *at = aText.data(), *const end = at + aText.size();
    // Numbers count from 0; one that is too large stops at the end.
    for (; aNumber > 0 && at != end; --aNumber) NextCharacter(at, end);
    return size_t(at - aText.data());
}
}
