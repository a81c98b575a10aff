#pragma once

#include "engine/text/TextLayout.h"

#include <optional>

namespace Quillmark::Framework::UI
{
/// A piece of a text, for one row.
struct SplitTextInfo
{
    /// Empty where it only fills its row.
    std::string Content{};
    float Width = 0;
    /// Of its largest letter or picture.
    float Height = 0;
};

/// Cuts texts into pieces that fill rows, one text after the other: by width, and with words kept whole if it is told
/// what separates them.
class PieceCutter
{
public:
    PieceCutter(float aRowWidth, float aSpacing, std::string_view aSeparators, bool aKeepsBlanks);

    /// What it gives lasts until the next call.
    const std::vector<SplitTextInfo> &Cut(const std::string &aText, const Engine::TextStyle &aStyle);
    /// Something of that width comes next.
    void Take(float aWidth);
    /// How far the longest row reaches.
    float Widest() const { return mWidest; }

    /// What is wider than its room by less than that still fits.
    static constexpr float ROUNDING = 0.01f;

private:
    using Character = Engine::TextLayout::Character;

    std::string_view TextOf(size_t aBegin, size_t aEnd) const;
    float WidthOf(size_t aBegin, size_t aEnd) const;
    size_t FindSeparator(size_t aFrom) const;
    void Separate(size_t aSeparator);
    /// Cuts by width; the first piece has that room.
    void Fill(size_t aBegin, size_t aEnd, float aRoom);
    void Add(size_t aBegin, size_t aEnd);
    /// The text with tags of its own, as those around it may be closed in another piece.
    std::string DressUp(size_t aBegin, size_t aEnd, float &aHeight);
    std::string DressAsNow(std::string aText) const;

    const float mRow, mSpacing;
    const std::string_view mSeparators;
    const bool mKeepsBlanks;
    float mLeft;
    float mWidest = 0;

    std::string_view mText;
    Engine::Look mLook; // of letters outside of all tags
    std::optional<Engine::Markup> mMarkup;
    Engine::TextLayout mLayout;
    std::vector<SplitTextInfo> mPieces;
};
}
