#include "engine/text/Letters.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Console.h"
#include "engine/text/Font.h"

#include <algorithm>
#include <set>

namespace Engine
{
namespace
{
/// What fonts need no letter for, and nobody misses.
bool IsUnseen(char32_t aCode)
{
    constexpr std::pair<char32_t, char32_t> RANGES[] = {
        {0, 0x1f},         {0x7f, 0x9f},     {0xad, 0xad},     // control characters, a hyphen that may be needed
        {0x200b, 0x200f},  {0x2028, 0x202e}, {0x2060, 0x206f}, // joiners, separators, directions
        {0xfe00, 0xfe0f},  {0xfeff, 0xfeff},                   // these choose a form of the character before them
        {0xe0000, 0xe01ef}};
    return std::ranges::any_of(RANGES,
                               [&](const auto &aRange) { return aCode >= aRange.first && aCode <= aRange.second; });
}
}

void Letters::Clear()
{
    mQuick = {};
    mGlyphs.clear();
}

const Glyph &Letters::Find(char32_t aCode)
{
    auto [entry, isNew] = mGlyphs.try_emplace(aCode);
    Glyph &glyph = entry->second; // stays where it is, whatever is added to the map
    if (isNew && !IsUnseen(aCode))
    {
        bool isDrawn = mFont.Draw(aCode, mKind, false, glyph);
        const auto ask = [&](const Ref<Font> &aFont)
        { isDrawn = isDrawn || (aFont && aFont->Draw(aCode, mKind, false, glyph)); };
        std::ranges::for_each(mFont.Fallbacks, ask);
        ask(Font::Standard);
        if (Font::Standard) std::ranges::for_each(Font::Standard->Fallbacks, ask);
        if (!isDrawn)
        {
            mFont.Draw(aCode, mKind, true, glyph);
            static std::set<std::pair<int32_t, char32_t>> missed;
            constexpr char32_t BROKEN = 0xfffd; // stands for bytes that are no character
            constexpr size_t MOST_TOLD = 100;   // players write in any language
            if (aCode != BROKEN && missed.size() < MOST_TOLD && missed.emplace(mFont.InstanceId(), aCode).second)
            {
                char number[16];
                std::snprintf(number, sizeof number, "U+%04X", unsigned(aCode));
                Console::Warn(mFont.ToText() + " has no letter \"" + ToUtf8(aCode) + "\" (" + number +
                              "): a box stands for it");
                return Find(aCode); // whoever shows that may have emptied the sheet, and all letters with it
            }
        }
    }
    if (aCode < mQuick.size()) mQuick[aCode] = &glyph;
    return glyph;
}
}
