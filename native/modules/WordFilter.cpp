/*
 * Finds listed words in a text by walking a trie of numbered letters. Building folds the words,
 * strips them of skipped characters, numbers their letters by the alphabet and grows the trie from
 * the numbers. Scan tells where words end in a text and how many letters they have; Find walks
 * back from there to their beginnings, while Has stops at the first end.
 */
#include "native/modules/WordFilter.h"

#include <algorithm>

namespace Native
{
namespace
{
std::u32string AllFolded(std::u32string aCharacters)
{
    std::ranges::transform(aCharacters, aCharacters.begin(), Folded);
    return aCharacters;
}

std::u32string LettersOf(std::string_view aWord, const std::u32string &aSkipped)
{
    const auto fail = [&](const char *aReason)
    { throw std::invalid_argument("the word \"" + std::string(aWord) + "\" " + aReason); };

    const auto characters = Characters(aWord);
    if (!characters) fail("is no proper UTF-8");
    std::u32string letters = AllFolded(*characters);
    // Scan passes over these characters in texts, so a word that kept one could never be found.
    // With "-" skipped, "a-b" is looked for as "ab".
    std::erase_if(letters, [&](char32_t aLetter) { return aSkipped.find(aLetter) != aSkipped.npos; });
    if (letters.empty()) fail("has no letter to look for");
    return letters;
}

std::vector<std::u32string> LettersOf(const std::vector<std::string_view> &aWords, const std::u32string &aSkipped)
{
    std::vector<std::u32string> words;
    words.reserve(aWords.size());
    for (const std::string_view word : aWords) words.push_back(LettersOf(word, aSkipped));
    return words;
}

std::vector<std::u32string> Numbered(std::vector<std::u32string> aWords, const Alphabet &aAlphabet)
{
    for (std::u32string &word : aWords)
        for (char32_t &letter : word) letter = aAlphabet[letter];
    return aWords;
}
}

WordFilter::WordFilter(const std::vector<std::string_view> &aWords, const std::u32string &aSkipped)
    : WordFilter(LettersOf(aWords, AllFolded(aSkipped)), AllFolded(aSkipped))
{
}

// The trie needs the finished alphabet, so mAlphabet has to stay declared before mTrie. The words
// are moved away only after the alphabet has read them.
WordFilter::WordFilter(std::vector<std::u32string> aWords, const std::u32string &aSkipped)
    : mAlphabet(aWords, aSkipped), mTrie(Numbered(std::move(aWords), mAlphabet), mAlphabet.End())
{
}

template <class F>
void WordFilter::Scan(std::string_view aText, F &&aFunction) const
{
    uint32_t place = WordTrie::START;
    for (const char *at = aText.data(), *end = at + aText.size(); at < end;)
    {
        const uint32_t letter = mAlphabet[NextCharacter(at, end)];
        // The place stays, so a word can go on behind it, and no end is told twice.
        if (letter == Alphabet::SKIPPED) continue;
        place = letter == Alphabet::FOREIGN ? WordTrie::START : mTrie.Next(place, letter);
        const uint32_t length = mTrie.WordLength(place);
        if (length && !aFunction(size_t(at - aText.data()), length)) return;
    }
}

std::vector<WordFilter::Passage> WordFilter::Find(std::string_view aText) const
{
    std::vector<Passage> passages;
    Scan(aText,
         [&](size_t aEnd, uint32_t aLetters)
         {
             // Ends only rise, so an earlier passage that begins no sooner lies within this one:
             // "bc" at 1 to 3 gives way to "abcd" at 0 to 4.
             const Passage passage{BeginOf(aText, aEnd, aLetters), aEnd};
             while (!passages.empty() && passages.back().Begin >= passage.Begin) passages.pop_back();
             passages.push_back(passage);
             return true;
         });
    return passages;
}

bool WordFilter::Has(std::string_view aText) const
{
    bool isFound = false;
    Scan(aText, [&](size_t, uint32_t) { return !(isFound = true); });
    return isFound;
}

size_t WordFilter::BeginOf(std::string_view aText, size_t aEnd, uint32_t aLetters) const
{
    const char *begin = aText.data() + aEnd;
    // Skipped characters are passed without being counted: in "a-b" with "-" skipped, 2 letters
    // lead from the end 3 by way of 2 and 1 to 0.
    while (aLetters > 0)
    {
        while ((uint8_t(*--begin) & 0xC0) == 0x80) continue;
        const char *at = begin;
        if (mAlphabet[NextCharacter(at, aText.data() + aEnd)] != Alphabet::SKIPPED) --aLetters;
    }
    return size_t(begin - aText.data());
}
}
