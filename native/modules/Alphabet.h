#pragma once

#include "native/modules/Characters.h"

#include <array>
#include <string>
#include <vector>

namespace Native
{
/// Numbers the letters of some words, the most frequent first. Characters that fold alike are one letter.
class Alphabet
{
public:
    /// What is in none of the words.
    static constexpr uint32_t FOREIGN = 0;
    /// What is passed over between letters.
    static constexpr uint32_t SKIPPED = 1;

    /// The words are folded.
    Alphabet(const std::vector<std::u32string> &aWords, const std::u32string &aSkipped);

    uint32_t operator[](char32_t aCharacter) const
    {
        return mPages[mPageOf[aCharacter / PAGE_SIZE]][aCharacter % PAGE_SIZE];
    }
    /// Every letter is below this.
    uint32_t End() const { return mEnd; }

private:
    static constexpr size_t PAGE_SIZE = 256;

    uint32_t &At(char32_t aCharacter);

    uint32_t mEnd = SKIPPED + 1;
    /// Most parts of Unicode share the first page, which stays empty.
    std::vector<std::array<uint32_t, PAGE_SIZE>> mPages;
    std::array<uint16_t, NO_CHARACTER / PAGE_SIZE + 1> mPageOf{};
};
}
