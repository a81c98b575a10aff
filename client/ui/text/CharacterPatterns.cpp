/*
 * Tells whether a single character is matched by one of a list of regular expressions, with PCRE2
 * doing the matching. Match splits the character into UTF-16 units, compiles a pattern when its
 * text differs from the one kept at the same position, and tests each unit alone. Errors from
 * compiling or matching travel up as std::runtime_error and stop in Match, which gives up that
 * pattern and goes on with the next.
 */
#include "client/ui/text/CharacterPatterns.h"

#include "client/core/Utf16.h"
#include "engine/core/Console.h"
#include "engine/core/Library.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
/// The library is loaded by the first call: few players type in every game.
constexpr char LIBRARY[] = "libpcre2-16.so.0";
constinit const Entry<decltype(pcre2_compile_16)> compile{LIBRARY, "pcre2_compile_16"};
constinit const Entry<decltype(pcre2_code_free_16)> freeCode{LIBRARY, "pcre2_code_free_16"};
constinit const Entry<decltype(pcre2_get_error_message_16)> getMessage{LIBRARY, "pcre2_get_error_message_16"};
constinit const Entry<decltype(pcre2_match_16)> match{LIBRARY, "pcre2_match_16"};
constinit const Entry<decltype(pcre2_match_data_create_16)> createData{LIBRARY, "pcre2_match_data_create_16"};

std::string MessageOf(int aError)
{
    PCRE2_UCHAR16 message[128];
    const int length = getMessage(aError, message, std::size(message));
    // A negative length means that PCRE2 failed to give a message, and the result is then empty.
    return {message, message + std::max(length, 0)}; // plain English
}

/// Throws `std::runtime_error` that says what is wrong, and where.
std::shared_ptr<pcre2_code_16> Read(const std::string &aPattern)
{
    const std::u16string pattern = ToUtf16(aPattern);
    int error = 0;
    size_t place = 0;
    // PCRE2_NEVER_UTF keeps a pattern from switching UTF mode on, in which a lone surrogate would
    // be refused as a broken subject.
    pcre2_code_16 *code = compile(reinterpret_cast<PCRE2_SPTR16>(pattern.data()), pattern.size(),
                                  PCRE2_ALT_BSUX | PCRE2_NEVER_UTF, &error, &place, nullptr);
    if (!code) throw std::runtime_error(MessageOf(error) + " at character " + std::to_string(place));
    return {code, freeCode.Get()};
}

bool Matches(const pcre2_code_16 &aCode, char16_t aUnit)
{
    // One offset pair is enough, as only the fact of a match counts. The block is shared by all
    // calls, so two threads must not match at once.
    static pcre2_match_data_16 *const data = createData(1, nullptr);
    const int result = match(&aCode, reinterpret_cast<PCRE2_SPTR16>(&aUnit), 1, 0, 0, data, nullptr);
    if (result < PCRE2_ERROR_NOMATCH) throw std::runtime_error(MessageOf(result));
    // Zero is a match too: it means that the pattern has more groups than the single offset pair
    // can hold.
    return result >= 0;
}
}

bool CharacterPatterns::Match(char32_t aCharacter, const std::vector<std::string> &aPatterns, const Object &aOwner)
{
    // For U+1F600 this is 0xF600, which gives the units 0xD83D and 0xDE00. Below 0x10000 it wraps
    // around and goes unused.
    const char32_t beyond = aCharacter - 0x10000;
    const std::u16string units =
        aCharacter < 0x10000 ? std::u16string{char16_t(aCharacter)}
                             : std::u16string{char16_t(0xD800 + (beyond >> 10)), char16_t(0xDC00 + (beyond & 0x3FF))};
    mPatterns.resize(aPatterns.size());
    for (size_t i = 0; i < aPatterns.size(); ++i)
    {
        Pattern &pattern = mPatterns[i];
        try
        {
            if (pattern.Text != aPatterns[i])
            {
                // The text is stored before compiling, so a pattern that fails is neither compiled
                // nor reported again until its text changes.
                pattern = {aPatterns[i], nullptr};
                pattern.Code = Read(pattern.Text);
            }
            for (const char16_t unit : units)
                if (pattern.Code && Matches(*pattern.Code, unit)) return true;
        }
        catch (const std::runtime_error &error)
        {
            pattern.Code = nullptr;
            Console::Warn(aOwner.ToText() + " can't use the pattern \"" + pattern.Text + "\": " + error.what());
        }
    }
    return false;
}
}
