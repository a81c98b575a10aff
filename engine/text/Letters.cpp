#include "engine/text/Letters.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Console.h"
#include "engine/text/Font.h"

#include <set>

namespace Engine
{
namespace
{
/// What fonts need no letter for, and nobody misses.
bool IsUnseen(char32_t aCode)
{
    return aCode < 32 || (aCode >= 0x7f && aCode < 0xa0) || (aCode >= 0x200b && aCode <= 0x200f) || aCode == 0xfeff ||
           (aCode >= 0xfe00 && aCode <= 0xfe0f);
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
        for (const Ref<Font> &fallback : mFont.Fallbacks)
            if (!isDrawn && fallback) isDrawn = fallback->Draw(aCode, mKind, false, glyph);
        if (!isDrawn)
        {
            mFont.Draw(aCode, mKind, true, glyph);
            static std::set<std::pair<int32_t, char32_t>> missed;
            constexpr char32_t BROKEN = 0xfffd; // stands for bytes that are no character
            if (aCode != BROKEN && missed.emplace(mFont.InstanceId(), aCode).second)
            {
                char number[16];
                std::snprintf(number, sizeof number, "U+%04X", unsigned(aCode));
                Console::Warn(mFont.ToText() + " has no letter \"" + ToUtf8(aCode) + "\" (" + number +
                              "): a box stands for it");
            }
        }
    }
    if (aCode < mQuick.size()) mQuick[aCode] = &glyph;
    return glyph;
}
}
