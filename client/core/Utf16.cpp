/*
 * Converts text between UTF-8 and 16-bit characters with the standard converter. ToUtf16 and
 * FromUtf16 share one loop, Convert, and give it the step for their direction and U+FFFD in the
 * target's encoding. ReadMarked and ToAscii build on those two.
 */
#include "client/core/Utf16.h"

#include <algorithm>
#include <locale>

namespace Quillmark
{
namespace
{
using Converter = std::codecvt<char16_t, char8_t, std::mbstate_t>;

/// Takes the text through a step of the converter; where that can't go on, a character becomes the unknown one.
template <class To, class From, class Step>
std::basic_string<To> Convert(const std::basic_string<From> &aText, std::basic_string_view<To> aUnknown, Step aStep)
{
    std::basic_string<To> result(aText.size() * 3, To()); // a 16-bit character takes three bytes at most
    const From *from = aText.data(), *const fromEnd = from + aText.size();
    To *to = result.data(), *const toEnd = to + result.size();
    while (from != fromEnd)
    {
        std::mbstate_t state{};
        (std::use_facet<Converter>(std::locale::classic()).*aStep)(state, from, fromEnd, from, to, toEnd, to);
        if (from == fromEnd) break;
        // Stands in for the one byte or 16-bit character skipped below, so the bytes 61 FF 62
        // become a, U+FFFD, b. It takes one 16-bit character or three bytes, which the size above
        // allows for.
        to = std::ranges::copy(aUnknown, to).out;
        ++from;
    }
    result.resize(size_t(to - result.data()));
    return result;
}
}

std::u16string ToUtf16(std::string_view aText)
{
    return Convert<char16_t>(std::u8string(aText.begin(), aText.end()), u"\uFFFD", &Converter::in);
}

std::string FromUtf16(std::u16string_view aText)
{
    const std::u8string text = Convert<char8_t>(std::u16string(aText), u8"\uFFFD", &Converter::out);
    return {text.begin(), text.end()};
}

std::string ReadMarked(std::string_view aText)
{
    if (aText.starts_with("\xEF\xBB\xBF")) return std::string(aText.substr(3));
    const bool isLittle = aText.starts_with("\xFF\xFE"), isBig = aText.starts_with("\xFE\xFF");
    if (!isLittle && !isBig) return std::string(aText);
    std::u16string text;
    // Starts behind the mark. After FE FF, the bytes 00 41 give 0x41 | 0x00 << 8, an A. An odd
    // last byte is dropped.
    for (size_t i = 2; i + 1 < aText.size(); i += 2)
        text += char16_t(uint8_t(aText[i + isBig]) | uint8_t(aText[i + isLittle]) << 8);
    return FromUtf16(text);
}

std::string ToAscii(std::string_view aText)
{
    std::string ascii;
    // A character beyond U+FFFF is two 16-bit ones here, and so gives two question marks.
    for (const char16_t character : ToUtf16(aText)) ascii += character < 0x80 ? char(character) : '?';
    return ascii;
}
}
