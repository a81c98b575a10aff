/*
 * Cuts texts into pieces that each fit a row, and keeps track of the room left in the current one
 * across calls. Cut alternates between separators and the words between them: Separate handles the
 * former, Fill the latter, and both end in Take, which does the counting. Texts with tags also go
 * through DressUp, which follows the markup from piece to piece. Pieces must therefore be made in
 * the order of the text.
 */
#include "client/ui/text/PieceCutter.h"

#include "engine/coding/Hex.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
PieceCutter::PieceCutter(float aRowWidth, float aSpacing, std::string_view aSeparators, bool aKeepsBlanks)
    : mRow(aRowWidth), mSpacing(aSpacing), mSeparators(aSeparators), mKeepsBlanks(aKeepsBlanks), mLeft(aRowWidth)
{
}

const std::vector<SplitTextInfo> &PieceCutter::Cut(const std::string &aText, const TextStyle &aStyle)
{
    mPieces.clear();
    mText = aText;
    mLayout.Set(mText, aStyle, {});
    mLook = {ToPixel(aStyle.Color), aStyle.Style, aStyle.Size};
    mMarkup.reset();
    if (mText.find('<') != mText.npos) mMarkup.emplace(mText, mLook, aStyle.Largest);

    // The last entry is no letter but marks the end, so that the end of a range can be looked up
    // like its start.
    const size_t count = mLayout.Characters().size() - 1;
    size_t end = FindSeparator(0);
    Fill(0, end, mLeft);
    while (end < count)
    {
        const size_t begin = end + 1;
        Separate(end);
        end = FindSeparator(begin);
        // A word that doesn't fit the rest gets the room of a whole row, and Take then starts a
        // new one for it. Only words wider than that are cut.
        const bool isFitting = WidthOf(begin, end) <= mLeft + ROUNDING;
        Fill(begin, end, isFitting ? mLeft : mRow);
    }
    return mPieces;
}

void PieceCutter::Take(float aWidth)
{
    const float width = std::min(aWidth, mRow);
    // With rows of 100 and a spacing of 2, a width of 60 leaves 38. A following 50 doesn't fit, so
    // the row starts over at 100 and 48 are left.
    if (width > mLeft + ROUNDING) mLeft = mRow;
    mWidest = std::max(mWidest, mRow - mLeft + width);
    mLeft -= width + mSpacing;
}

std::string_view PieceCutter::TextOf(size_t aBegin, size_t aEnd) const
{
    const size_t begin = mLayout.Characters()[aBegin].Byte;
    return mText.substr(begin, mLayout.Characters()[aEnd].Byte - begin);
}

size_t PieceCutter::FindSeparator(size_t aFrom) const
{
    const size_t count = mLayout.Characters().size() - 1;
    if (mSeparators.empty()) return count;
    while (aFrom < count)
    {
        const bool isSeen = mLayout.Characters()[aFrom].Width > 0; // what has no width may be part of a tag
        if (isSeen && mSeparators.find(TextOf(aFrom, aFrom + 1)) != mSeparators.npos) break;
        ++aFrom;
    }
    return aFrom;
}

float PieceCutter::WidthOf(size_t aBegin, size_t aEnd) const
{
    float width = 0;
    for (size_t i = aBegin; i < aEnd; ++i) width += mLayout.Characters()[i].Width;
    return width;
}

void PieceCutter::Separate(size_t aSeparator)
{
    if (TextOf(aSeparator, aSeparator + 1) != " ") return Add(aSeparator, aSeparator + 1);
    const float width = WidthOf(aSeparator, aSeparator + 1);
    const bool isFitting = width <= mLeft + ROUNDING;
    // A blank that doesn't fit is replaced by an empty piece as wide as the rest, which fills the
    // row for the layout. If blanks are kept, it stays a blank with its full width.
    if (isFitting || mKeepsBlanks) mPieces.push_back({" ", width, mLook.Size});
    else if (mLeft > ROUNDING) mPieces.push_back({"", mLeft, 0});
    if (isFitting) Take(width);
    else mLeft = -mSpacing;
}

void PieceCutter::Fill(size_t aBegin, size_t aEnd, float aRoom)
{
    const std::vector<Character> &characters = mLayout.Characters();
    while (aBegin < aEnd)
    {
        float width = 0;
        size_t end = aBegin;
        const auto take = [&] { width += characters[end++].Width; };
        while (end < aEnd && width + characters[end].Width <= aRoom + ROUNDING) take();
        // Not one visible letter fits the rest of the row, so the same letters are tried again
        // with a whole one. Take five letters of 8, rows of 30, no spacing and 10 left: the pieces
        // get one letter, then three, then one.
        if (width <= 0 && end < aEnd && aRoom < mRow)
        {
            aRoom = mRow;
            continue;
        }
        // A letter that is wider than any row has one for itself. What has no width stays with the letter before.
        while (end < aEnd && (width <= 0 || characters[end].Width <= 0)) take();
        Add(aBegin, end);
        aBegin = end;
        aRoom = mLeft;
    }
}

void PieceCutter::Add(size_t aBegin, size_t aEnd)
{
    SplitTextInfo piece{.Width = WidthOf(aBegin, aEnd), .Height = mLook.Size};
    piece.Content = mMarkup ? DressUp(aBegin, aEnd, piece.Height) : std::string(TextOf(aBegin, aEnd));
    // Pieces without width are dropped only after DressUp has run, since their tags still change
    // the look of all that follows.
    if (piece.Width <= 0) return;
    Take(piece.Width);
    mPieces.push_back(std::move(piece));
}

std::string PieceCutter::DressUp(size_t aBegin, size_t aEnd, float &aHeight)
{
    std::string dressed;
    const size_t end = mLayout.Characters()[aEnd].Byte;
    // Searching for "<" no further than the piece keeps long texts without more tags from being
    // scanned to their end for each piece.
    const std::string_view upToEnd = mText.substr(0, end);
    for (size_t at = mLayout.Characters()[aBegin].Byte; at < end;)
    {
        const auto tag = mText[at] == '<' ? mMarkup->Follow(at) : std::nullopt;
        const size_t next = tag ? tag->End : std::min(upToEnd.find('<', at + 1), end);
        const std::string_view part = mText.substr(at, next - at);
        at = next;
        // Follow has already taken in the tag, and DressAsNow writes the look anew. Only tags that
        // take up room themselves, and so have to be drawn, are copied.
        if (tag && tag->Room.x <= 0) continue;
        aHeight = std::max({aHeight, mMarkup->Now().Size, tag ? tag->Room.y : 0});
        dressed += DressAsNow(tag ? std::string(part) : Markup::Plain(part));
    }
    return dressed;
}

std::string PieceCutter::DressAsNow(std::string aText) const
{
    const Look &now = mMarkup->Now();
    const auto dress = [&](const std::string &aTag, const std::string &aValue = {})
    { aText = "<" + aTag + aValue + ">" + aText + "</" + aTag + ">"; };
    // The view already has the look of the whole text, so only the difference needs tags. In a
    // bold text, a part that is bold and italic gets just "i".
    const int added = int(now.Style) & ~int(mLook.Style);
    if (added & int(EFontStyle::BOLD)) dress("b");
    if (added & int(EFontStyle::ITALIC)) dress("i");
    if (now.Size != mLook.Size) dress("size", "=" + Value(now.Size).ToText());
    if (now.Color != mLook.Color)
        dress("color", "=#" + ToHex({reinterpret_cast<const char *>(&now.Color), sizeof now.Color}));
    return aText;
}
}
