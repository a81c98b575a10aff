#pragma once

#include "native/modules/Alphabet.h"
#include "native/modules/WordTrie.h"

#include <stdexcept>
#include <string_view>

namespace Native
{
/// Finds blocked words in texts of UTF-8, in one pass whatever the number of words. Capitals count as small letters and
/// full-width forms as half-width ones.
class WordFilter
{
public:
    /// Between the letters of a word, a text may have any of the skipped characters. Throws `std::invalid_argument`
    /// that names a word which is no proper UTF-8 or has no letter.
    WordFilter(const std::vector<std::string_view> &aWords, const std::u32string &aSkipped);

    /// From a byte to the one behind the last.
    struct Passage
    {
        size_t Begin, End;
    };
    /// All words in the order of the text. They may overlap, but of words within one another there is only the longest.
    std::vector<Passage> Find(std::string_view aText) const;
    bool Has(std::string_view aText) const;

private:
    WordFilter(std::vector<std::u32string> aWords, const std::u32string &aSkipped);

    /// Calls the function with the end and the number of letters of the longest word at each place where words end,
    /// until it gives false.
    template <class F>
    void Scan(std::string_view aText, F &&aFunction) const;
    size_t BeginOf(std::string_view aText, size_t aEnd, uint32_t aLetters) const;

    Alphabet mAlphabet;
    WordTrie mTrie;
};
}
