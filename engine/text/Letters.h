#pragma once

#include "engine/core/Maths.h"

#include <array>
#include <unordered_map>

namespace Engine
{
class Font;

enum class EFontStyle : int32_t
{
    NORMAL,
    BOLD,
    ITALIC,
    BOLD_AND_ITALIC,
};

/// A letter as it is drawn: its corners in pixels from where the pen is on the line, and in `Font::Sheet`.
struct Glyph
{
    Vector2 Min{}, Max{};
    Vector2 UvMin{}, UvMax{};
    /// How far the pen goes on.
    float Advance = 0;
};

/// The letters of a font in one size and style, each drawn when it is first needed.
class Letters
{
public:
    struct Kind
    {
        /// In pixels.
        int32_t Size = 0;
        EFontStyle Style = EFontStyle::NORMAL;
        /// Distances to the edges in place of the letters themselves: to be drawn at any size.
        bool IsDistance = false;

        auto operator<=>(const Kind &) const = default;
    };

    Letters(Font &aFont, Kind aKind, float aAscent, float aDescent)
        : mFont(aFont), mKind(aKind), mAscent(aAscent), mDescent(aDescent)
    {
    }

    /// The size in pixels at which distances are drawn, and how far around the edge they are told: from 0, that far
    /// outside, to 1, that far inside.
    static constexpr int32_t DISTANCE_SIZE = 48, DISTANCE_REACH = 8;
    /// What a width around letters of that size is among such distances.
    static float ToDistance(float aWidth, float aSize) { return aWidth / aSize * DISTANCE_SIZE / (2 * DISTANCE_REACH); }

    /// Of a letter that neither the font nor its fallbacks have, a box.
    const Glyph &Get(char32_t aCode)
    {
        const Glyph *known = aCode < mQuick.size() ? mQuick[aCode] : nullptr;
        return known ? *known : Find(aCode);
    }
    /// Above and below the line, in pixels, both from 0 up.
    float Ascent() const { return mAscent; }
    float Descent() const { return mDescent; }

    /// Forgets all letters, as their sheet has been emptied.
    void Clear();

private:
    const Glyph &Find(char32_t aCode);

    Font &mFont;
    Kind mKind;
    float mAscent, mDescent;
    std::array<const Glyph *, 128> mQuick{};
    std::unordered_map<char32_t, Glyph> mGlyphs;
};
}
