/*
 * Counts letters in the table itself, sorts them by count and overwrites the counts with numbers
 * from 2: the words "ab" and "b" give b 2 and a 3. Skipped characters are marked next. The
 * foldings must come last, as they copy the number of the folded character, if it has one.
 */
#include "native/modules/Alphabet.h"

#include <algorithm>
#include <functional>

namespace Native
{
Alphabet::Alphabet(const std::vector<std::u32string> &aWords, const std::u32string &aSkipped) : mPages(1)
{
    std::u32string letters;
    for (const std::u32string &word : aWords)
        for (const char32_t letter : word)
            if (At(letter)++ == 0) letters += letter;
    std::ranges::stable_sort(letters, std::greater(), [&](char32_t aLetter) { return (*this)[aLetter]; });

    for (const char32_t letter : letters) At(letter) = mEnd++;
    for (const char32_t character : aSkipped) At(character) = SKIPPED;
    for (const Folding &folding : AllFoldings())
        for (char32_t character = folding.First; character <= folding.Last; character += folding.Step)
            if (const uint32_t letter = (*this)[Folded(character)]) At(character) = letter;
}

uint32_t &Alphabet::At(char32_t aCharacter)
{
    // Page 0 means that there is none of its own yet. Adding one can move the others, which ends
    // references given earlier.
    uint16_t &page = mPageOf[aCharacter / PAGE_SIZE];
    if (page == 0)
    {
        page = uint16_t(mPages.size());
        mPages.emplace_back();
    }
    return mPages[page][aCharacter % PAGE_SIZE];
}
}
