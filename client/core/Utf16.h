#pragma once

#include <string>
#include <string_view>

namespace Quillmark
{
/// Between texts as we keep them, in UTF-8, and the 16-bit characters that other systems count in. What
/// can't be converted becomes U+FFFD.
std::u16string ToUtf16(std::string_view aText);
std::string FromUtf16(std::u16string_view aText);

/// The text in UTF-8, without the byte-order mark that says what it is written in; without a mark it stays as it is.
std::string ReadMarked(std::string_view aText);

/// The text in ASCII, with a question mark for each 16-bit character that ASCII lacks.
std::string ToAscii(std::string_view aText);
}
