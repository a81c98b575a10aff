/*
 * Sets a text into lines of characters and quads. A `Setter` works in pixels: its constructor
 * reads the text into letters and runs, `Break` groups the letters into lines, and `Size`, `Place`
 * or `Pages` then tell the result, so `Break` has to come first. Letters refer to their run, and
 * lines to their letters, by index. `Set` keeps what `Place` gives, in units, and `LineOf`,
 * `RoomOf` and `NearestTo` answer from that.
 */
#include "engine/text/TextLayout.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine
{
static const auto anchors =
    Describe<ETextAnchor>("Engine.ETextAnchor")
        .Members<ETextAnchor::UPPER_LEFT, ETextAnchor::UPPER_CENTER, ETextAnchor::UPPER_RIGHT, ETextAnchor::MIDDLE_LEFT,
                 ETextAnchor::MIDDLE_CENTER, ETextAnchor::MIDDLE_RIGHT, ETextAnchor::LOWER_LEFT,
                 ETextAnchor::LOWER_CENTER, ETextAnchor::LOWER_RIGHT>();

namespace
{
/// Chinese, Japanese, Korean: a line may end behind each character.
bool IsWide(char32_t aCode)
{
    return (aCode >= 0x2e80 && aCode < 0xa000) || (aCode >= 0xac00 && aCode < 0xd7b0) ||
           (aCode >= 0xf900 && aCode < 0xfb00) || (aCode >= 0xff00 && aCode < 0xff61) || aCode >= 0x20000;
}

/// No line begins with these, and none ends with those.
constexpr std::u32string_view CLOSING = U",.;:?!)]}%\u2019\u201d\u2026\u3001\u3002\u3009\u300b\u300d\u300f\u3011\uff01"
                                        U"\uff05\uff09\uff0c\uff0e\uff1a\uff1b\uff1f";
constexpr std::u32string_view OPENING = U"([{\u2018\u201c\u3008\u300a\u300c\u300e\u3010\uff08";

bool CanBreakBetween(char32_t aLeft, char32_t aRight)
{
    // Of several blanks, only the last allows a break, so all of them stay at the end of the upper
    // line.
    if (aLeft == ' ') return aRight != ' ';
    // One wide neighbour is enough: a line may also end between a Latin letter and a Chinese one.
    return (IsWide(aLeft) || IsWide(aRight)) && aRight != ' ' && CLOSING.find(aRight) == CLOSING.npos &&
           OPENING.find(aLeft) == OPENING.npos;
}

/// Stands for the place that a tag keeps free.
constexpr char32_t PICTURE = 0xfffc;

/// Characters that look alike, one behind the other.
struct Run
{
    Look Seen;
    // Points into the font's map of sets, whose entries stay in place when others are added.
    Letters *Set;
    float Scale; // from the letters' pixels to ours
    float Ascent, Descent;
};

struct Letter
{
    char32_t Code; // 0 for a tag's characters
    // Where the character begins in the text.
    uint32_t Byte;
    uint32_t Run;
    // In our pixels, already scaled, while `Shape` is still in the letters' own.
    float Advance;
    Glyph Shape; // a copy: a full sheet is emptied at any letter
};
}

/// Works in pixels.
class TextLayout::Setter
{
public:
    Setter(std::string_view aText, const TextStyle &aStyle)
        : mText(aText), mStyle(aStyle), mFont((aStyle.Font ? aStyle.Font : Font::Standard).Get())
    {
        Exchange();
        constexpr int MOST_TRIES = 3;
        int32_t version = -1;
        // If the version changes during a reading, letters copied earlier point to places that are
        // no longer theirs, so all is read again. The tries are limited, as a text too large for
        // the sheet would empty it each time. The -1 differs from the sheet's versions, which
        // count up from 1, so the first reading takes place.
        for (int i = 0; i < MOST_TRIES && mFont && version != Font::SheetVersion(); ++i)
        {
            version = Font::SheetVersion();
            Read();
        }
    }
    ~Setter() { Exchange(); }
    Setter(const Setter &) = delete;
    Setter &operator=(const Setter &) = delete;

    /// No line becomes wider, if that is above 0.
    void Break(float aWidth)
    {
        if (mRuns.empty()) return; // there is no font
        // `begin` is the line's first letter and `chance` the last place where it may end; while
        // both are equal, there is none yet.
        size_t begin = 0, chance = 0;
        float x = 0, seen = 0, seenAtChance = 0; // seen: without blanks at the end
        char32_t last = 0;
        // Blanks count where the text itself ends the line, as far as there is room: another may go on behind them.
        const auto whole = [&] { return aWidth > 0 ? std::max(seen, std::min(x, aWidth)) : x; };
        for (size_t i = 0; i < mLetters.size(); ++i)
        {
            const Letter &letter = mLetters[i];
            // The line break belongs to the line that it ends, so the next begins behind it.
            if (letter.Code == '\n')
            {
                AddLine(begin, i + 1, whole());
                begin = chance = i + 1;
                x = seen = 0;
                last = 0;
                continue;
            }
            // Characters of tags have code 0 and are passed over here: a tag between two letters
            // neither allows nor prevents a break.
            if (last && letter.Code && CanBreakBetween(last, letter.Code))
            {
                chance = i;
                seenAtChance = seen;
            }
            const float before = seen;
            x += letter.Advance;
            if (letter.Code && letter.Code != ' ') seen = x;
            if (letter.Code) last = letter.Code;
            constexpr float ROUNDING = 0.01f;
            // A blank leaves `seen` as it was and so never forces a break; blanks may hang out
            // over the width.
            const bool isFitting = aWidth <= 0 || seen <= aWidth + ROUNDING || seen == before;
            if (isFitting || before <= 0) continue; // a line has one letter at least

            if (chance == begin) // a word that is too long for any line
            {
                chance = i;
                seenAtChance = before;
            }
            // With a width of 100 and letters and blanks of 20, "aaa bbb" gets its chance at the
            // first "b", where 60 is seen. The second "b" reaches 120, so the line takes the first
            // four characters with a width of 60.
            AddLine(begin, chance, seenAtChance);
            begin = chance;
            // Goes back to the chance, as the loop adds one: what was read beyond it is measured
            // anew for the next line. `chance` is beyond `begin` here, so each round gets further.
            i = chance - 1;
            x = seen = 0;
            last = 0;
        }
        // Also adds a line without letters, for an empty text or behind a last line break, so that
        // the cursor has a place there.
        AddLine(begin, mLetters.size(), whole());
    }

    Vector2 Size() const
    {
        if (mLetters.empty()) return Vector2(0);
        float width = 0;
        for (const SetLine &line : mLines) width = std::max(width, line.Width);
        return {width, HeightOf(mLines.size())};
    }

    void Place(const Rect &aRect, TextLayout &aLayout) const
    {
        const float scale = 1 / mStyle.PixelsPerUnit;
        const Vector2 room = aRect.Size * mStyle.PixelsPerUnit, corner = aRect.Position * mStyle.PixelsPerUnit;
        // The anchors are numbered in rows of three from the top, and y goes up: number 5 gives 1
        // across and 0.5 up.
        const Vector2 anchor(float(int(mStyle.Anchor) % 3) / 2, 1 - float(int(mStyle.Anchor) / 3) / 2);

        const size_t lineCount = mStyle.IsCut ? CountFitting(room.y) : mLines.size();
        const float height = HeightOf(lineCount);
        const size_t count = lineCount ? mLines[lineCount - 1].End : 0;
        aLayout.mQuads.resize(count);
        // One more than there are letters: the last is the end of the text, where a cursor can
        // stand too.
        aLayout.mCharacters.resize(count + 1);
        // In a room of 100 from 0 up, a text 40 high has its top at 100, 70 or 40 for the anchors
        // 1, 0.5 and 0.
        float top = corner.y + room.y * anchor.y + height * (1 - anchor.y);
        Character end;
        for (size_t i = 0; i < lineCount; ++i)
        {
            const SetLine &line = mLines[i];
            Vector2 pen(corner.x + (room.x - line.Width) * anchor.x, top - line.Ascent);
            // Letters that aren't distances are drawn for whole pixels and would blur between
            // them.
            if (!mStyle.IsDistance) pen = glm::floor(pen + 0.5f);
            const float lineHeight = i + 1 < lineCount ? line.Height() * mStyle.LineSpacing : line.Height();
            aLayout.mLines.push_back(
                {int32_t(line.Begin), int32_t(line.End), top * scale, lineHeight * scale, line.Width * scale});
            for (size_t j = line.Begin; j < line.End; ++j)
            {
                const Letter &letter = mLetters[j];
                const Run &run = mRuns[letter.Run];
                // Letters that show nothing also get an entry, so that indices here, in `mQuads`
                // and in `mLetters` stay the same.
                aLayout.mCharacters[j] = {pen * scale, letter.Advance * scale, letter.Byte, run.Seen.Link};
                Draw(letter, run, pen, scale, aLayout.mQuads[j]);
                pen.x += letter.Advance;
            }
            // If lines were cut off, the end is the first character left out.
            end = {pen * scale, 0, count < mLetters.size() ? mLetters[count].Byte : uint32_t(mText.size())};
            top -= lineHeight;
            // The end of a text that ends with a line break is at the beginning of the next line.
            if (line.End > line.Begin && mLetters[line.End - 1].Code == '\n')
                end.Position = Vector2(corner.x + room.x * anchor.x, top - line.Ascent) * scale;
        }
        aLayout.mCharacters[count] = end;
        if (mStyle.LetterSpacing != 0 && count == mLetters.size()) Spread(anchor.x, aLayout);
        // Comes last, as it measures the quads where they finally stand.
        if (mStyle.IsAlignedByShape) AlignShape(aRect, anchor, aLayout);
    }

    std::vector<std::string_view> Pages(float aHeight) const
    {
        const auto byte = [&](size_t aLetter)
        { return aLetter < mLetters.size() ? size_t(mLetters[aLetter].Byte) : mText.size(); };
        std::vector<std::string_view> pages;
        for (size_t line = 0; line < mLines.size();)
        {
            const size_t begin = byte(mLines[line].Begin);
            // Goes on by one line at least, even if that is higher than the page, so the loop
            // ends.
            line += CountFitting(aHeight, line);
            const size_t end = byte(mLines[line - 1].End);
            if (end > begin) pages.push_back(mText.substr(begin, end - begin)); // nothing is behind a last line break
        }
        return pages;
    }

    const std::vector<std::string> &Links() const { return mLinks; }

private:
    // `End` is one behind the last letter; the measures are in pixels.
    struct SetLine
    {
        size_t Begin, End;
        float Width, Ascent, Descent;

        float Height() const { return Ascent + Descent; }
    };

    /// Takes the memory of the text before, and leaves it to the next. Another may be set in the middle of this one,
    /// where somebody shows what the log tells.
    void Exchange()
    {
        static std::vector<Letter> letters;
        static std::vector<Run> runs;
        static std::vector<SetLine> lines;
        // The constructor swaps the kept memory in, and the destructor swaps it back with what was
        // written. A text set in between finds empty vectors and leaves this one's letters alone.
        // Clearing keeps the memory, which spares later texts from asking for it again.
        mLetters.swap(letters);
        mRuns.swap(runs);
        mLines.swap(lines);
        mLetters.clear();
        mRuns.clear();
        mLines.clear();
    }

    void Read()
    {
        mLetters.clear();
        mRuns.clear();
        Markup markup(mText, {ToPixel(mStyle.Color), mStyle.Style, mStyle.Size}, mStyle.Largest);
        // There is a run from the start, even for an empty text: `Add` and `AddLine` rely on the
        // last one.
        Begin(markup.Now());
        const char *const begin = mText.data(), *const end = begin + mText.size();
        for (const char *at = begin; at != end;)
        {
            const auto byte = uint32_t(at - begin);
            if (*at == '<' && mStyle.HasMarkup)
                if (const auto tag = markup.Follow(byte))
                {
                    // Each character of a tag gets a letter without width, so that letters and
                    // characters of the text match one to one. The first carries the room of a
                    // "quad".
                    for (bool isFirst = true; at != begin + tag->End; isFirst = false)
                    {
                        Letter &letter = Add(0, uint32_t(at - begin));
                        NextCharacter(at, end);
                        if (!isFirst) continue;
                        // Divided by the scale because `Draw` multiplies by it: 32 units at 2
                        // pixels each and a scale of 2 are kept as 32 and drawn as 64.
                        letter.Shape.Max = tag->Room * mStyle.PixelsPerUnit / mRuns.back().Scale;
                        letter.Advance = tag->Room.x * mStyle.PixelsPerUnit;
                        if (!mStyle.IsDistance) letter.Advance = std::round(letter.Advance); // as letters are
                        if (letter.Advance > 0) letter.Code = PICTURE;
                    }
                    // Only after the tag's own characters, which thus still belong to the run
                    // before it.
                    if (markup.Now() != mRuns.back().Seen) Begin(markup.Now());
                    continue;
                }
            const char32_t code = NextCharacter(at, end);
            const Run &run = mRuns.back();
            Letter &letter = Add(ToShown(code), byte);
            letter.Shape = run.Set->Get(letter.Code);
            // A tab is shown as a blank, four times as wide.
            letter.Advance = letter.Shape.Advance * run.Scale * (code == '\t' ? 4 : 1);
        }
        mLinks = markup.Links();
    }

    static char32_t ToShown(char32_t aCode)
    {
        if (aCode == NO_CHARACTER) return 0xfffd;
        if (aCode == '\t') return ' ';
        return aCode == '\r' || aCode == Markup::MARK_CODE ? 0 : aCode; // not shown, and without room
    }

    // The reference holds until the next letter is added, which may move them all.
    Letter &Add(char32_t aCode, uint32_t aByte)
    {
        return mLetters.emplace_back(Letter{aCode, aByte, uint32_t(mRuns.size() - 1), 0, {}});
    }

    void Begin(const Look &aLook)
    {
        const float wanted = aLook.Size * mStyle.PixelsPerUnit;
        const float pixels = wanted > 1 ? std::min(wanted, 2000.0f) : 1; // also if it is NaN
        const int32_t size =
            mStyle.IsDistance ? Letters::DISTANCE_SIZE : std::min(int32_t(std::round(pixels)), Font::LargestLetter());
        Letters &letters = mFont->Letters({size, aLook.Style, mStyle.IsDistance});
        // Up to the largest letter this is exactly 1, and the letters stay sharp. With a limit of
        // 200, a wanted size of 300.4 is drawn at 200 and scaled by 1.5. Distances for size 24 are
        // scaled by 24 / 48 = 0.5, without rounding.
        const float scale = mStyle.IsDistance ? pixels / float(size) : std::round(pixels) / float(size);
        mRuns.push_back({aLook, &letters, scale, letters.Ascent() * scale, letters.Descent() * scale});
    }

    void AddLine(size_t aBegin, size_t aEnd, float aWidth)
    {
        SetLine line{aBegin, aEnd, aWidth, 0, 0};
        const auto hold = [&](const Run &aRun)
        {
            line.Ascent = std::max(line.Ascent, aRun.Ascent);
            line.Descent = std::max(line.Descent, aRun.Descent);
        };
        if (aBegin == aEnd) hold(mRuns.back()); // behind the text's last line break
        // The line gets as high as its highest run needs, counting tags and blanks as well. A
        // picture stands on the line and can raise the part above it.
        for (size_t i = aBegin; i < aEnd; ++i)
        {
            const Letter &letter = mLetters[i];
            const Run &run = mRuns[letter.Run];
            hold(run);
            if (letter.Code == PICTURE) line.Ascent = std::max(line.Ascent, letter.Shape.Max.y * run.Scale);
        }
        mLines.push_back(line);
    }

    /// Of the first lines; the last of them needs no room below it.
    float HeightOf(size_t aCount) const
    {
        float height = 0;
        // Three lines of 20 with a spacing of 1.5 are 30 + 30 + 20 = 80 high.
        for (size_t i = 0; i < aCount; ++i) height += mLines[i].Height() * (i + 1 < aCount ? mStyle.LineSpacing : 1);
        return height;
    }

    /// How many lines, from that one on, fit into that height; one in any case.
    size_t CountFitting(float aHeight, size_t aFirst = 0) const
    {
        constexpr float ROUNDING = 0.5f;
        size_t line = aFirst;
        for (float above = 0; line < mLines.size(); ++line)
        {
            // As in `HeightOf`, the last line counts without spacing. Of three lines of 20 with a
            // spacing of 1.5, a height of 75 takes two: the second ends at 50, the third would at
            // 80.
            if (line > aFirst && above + mLines[line].Height() > aHeight + ROUNDING) break;
            above += mLines[line].Height() * mStyle.LineSpacing;
        }
        return line - aFirst;
    }

    void Draw(const Letter &aLetter, const Run &aRun, const Vector2 &aPen, float aScale, Quad &aQuad) const
    {
        const Glyph &shape = aLetter.Shape;
        const Vector2 min = (aPen + shape.Min * aRun.Scale) * aScale, max = (aPen + shape.Max * aRun.Scale) * aScale;
        const Vector2 extra = mStyle.IsDistance ? Vector2(0.5f, 0) : Vector2(0);
        const Pixel color = aRun.Seen.Color;
        // From the upper left corner clockwise. `AlignShape` relies on it: corner 1 is the
        // greatest and corner 3 the least.
        aQuad = {Vertex{{min.x, max.y, 0}, color, {shape.UvMin.x, shape.UvMax.y}, extra},
                 Vertex{{max, 0}, color, shape.UvMax, extra},
                 Vertex{{max.x, min.y, 0}, color, {shape.UvMax.x, shape.UvMin.y}, extra},
                 Vertex{{min, 0}, color, shape.UvMin, extra}};
    }

    /// Moves all letters but those that stand where the line is aligned. Tags and line breaks have no width.
    void Spread(float aAnchor, TextLayout &aLayout) const
    {
        // The spacing is in hundredths of the style's size, whatever sizes tags set: 10 at size 20
        // and 2 pixels per unit makes 4 pixels.
        const float step = mStyle.LetterSpacing / 100 * mStyle.Size * mStyle.PixelsPerUnit;
        for (Line &line : aLayout.mLines)
        {
            const std::span letters =
                std::span(aLayout.mCharacters).subspan(size_t(line.Begin), size_t(line.End - line.Begin));
            const auto count =
                std::ranges::count_if(letters, [](const Character &aLetter) { return aLetter.Width > 0; });
            if (count == 0) continue;
            const float whole = step * float(count - 1);
            const auto moveAfter = [&](int32_t aBefore)
            {
                // Three letters with a step of 4 move by 0, 4, 8 at the left, by -4, 0, 4 in the
                // middle and by -8, -4, 0 at the right.
                const float way = step * float(aBefore) - whole * aAnchor;
                return (mStyle.IsDistance ? way : std::floor(way + 0.5f)) / mStyle.PixelsPerUnit;
            };
            line.Width += whole / mStyle.PixelsPerUnit;
            int32_t before = 0;
            float way = 0;
            for (Character &letter : letters)
            {
                way = moveAfter(before);
                letter.Position.x += way;
                for (Vertex &corner : aLayout.mQuads[size_t(&letter - aLayout.mCharacters.data())])
                    corner.Position.x += way;
                // The width grows by the gap behind the letter, so that neighbours still meet in
                // `RoomOf`; a negative spacing leaves it as it is.
                if (letter.Width > 0) letter.Width += std::max(0.0f, moveAfter(++before) - way);
            }
            if (&line == &aLayout.mLines.back()) aLayout.mCharacters.back().Position.x += way;
        }
    }

    void AlignShape(const Rect &aRect, const Vector2 &aAnchor, TextLayout &aLayout) const
    {
        Vector2 min(std::numeric_limits<float>::max()), max(std::numeric_limits<float>::lowest());
        for (size_t i = 0; i < aLayout.mQuads.size(); ++i)
        {
            const Quad &quad = aLayout.mQuads[i];
            // Blanks and tags have no extent and would falsely stretch the bounds.
            if (quad[1].Position == quad[3].Position) continue;
            // Distances are told from some way outside the letter.
            const bool isWider = mStyle.IsDistance && mLetters[i].Code != PICTURE;
            const float outside = isWider ? Letters::DISTANCE_REACH * mRuns[mLetters[i].Run].Scale : 0;
            min = glm::min(min, Vector2(quad[3].Position) + outside / mStyle.PixelsPerUnit);
            max = glm::max(max, Vector2(quad[1].Position) - outside / mStyle.PixelsPerUnit);
        }
        // Nothing was visible, so the bounds are still the wrong way round.
        if (min.x > max.x) return;
        // In a room from 0 to 100, a shape from 3 to 43 in the middle moves by -3 + 60 / 2 = 27,
        // to 30 and 70.
        Vector2 shift = aRect.Position - min + (aRect.Size - (max - min)) * aAnchor;
        if (!mStyle.IsDistance) shift = glm::floor(shift * mStyle.PixelsPerUnit + 0.5f) / mStyle.PixelsPerUnit;
        for (Quad &quad : aLayout.mQuads)
            for (Vertex &corner : quad) corner.Position += Vector3(shift, 0);
        for (Character &character : aLayout.mCharacters) character.Position += shift;
        for (Line &line : aLayout.mLines) line.Top += shift.y;
    }

    std::string_view mText;
    // Held by reference, so the style has to outlive the setter, as does the text.
    const TextStyle &mStyle;
    Font *const mFont;
    std::vector<std::string> mLinks;
    std::vector<Letter> mLetters;
    std::vector<Run> mRuns;
    std::vector<SetLine> mLines;
};

void TextLayout::Set(std::string_view aText, const TextStyle &aStyle, const Rect &aRect)
{
    Setter setter(aText, aStyle);
    // 0 stands for no limit, so that only line breaks in the text end a line.
    setter.Break(aStyle.Wraps ? aRect.Size.x * aStyle.PixelsPerUnit : 0);
    // `Place` resizes the other vectors but appends to this one.
    mLines.clear();
    setter.Place(aRect, *this);
    mLinks = setter.Links();
}

int32_t TextLayout::LineOf(int32_t aCharacter) const
{
    const auto line = std::ranges::upper_bound(mLines, aCharacter, {}, &Line::End);
    return std::max(0, std::min(int32_t(line - mLines.begin()), int32_t(mLines.size()) - 1));
}

std::vector<Rect> TextLayout::RoomOf(int32_t aBegin, int32_t aEnd) const
{
    std::vector<Rect> rects;
    // Gives one rectangle for each line that the range touches, `aEnd` itself left out. Lines
    // where it covers nothing with a width give none.
    for (auto i = size_t(LineOf(aBegin)); i < mLines.size() && mLines[i].Begin < aEnd; ++i)
    {
        const Line &line = mLines[i];
        float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
        for (int32_t j = std::max(aBegin, line.Begin); j < std::min(aEnd, line.End); ++j)
        {
            const Character &character = mCharacters[size_t(j)];
            if (character.Width <= 0) continue;
            left = std::min(left, character.Position.x);
            right = std::max(right, character.Position.x + character.Width);
        }
        // The position is the lower corner, as y goes up and `Top` is the upper edge.
        if (right > left) rects.push_back({{left, line.Top - line.Height}, {right - left, line.Height}});
    }
    return rects;
}

int32_t TextLayout::NearestTo(const Vector2 &aPoint) const
{
    if (mLines.empty()) return 0;
    // A point above the text counts to the first line, one below it to the last.
    size_t i = 0;
    while (i + 1 < mLines.size() && aPoint.y < mLines[i].Top - mLines[i].Height) ++i;
    const Line &line = mLines[i];
    // Before the break that ends the line, unless it ends the text.
    const int32_t end = i + 1 < mLines.size() ? line.End - 1 : line.End;
    int32_t nearest = line.Begin;
    // Compares where characters begin, so a point in the right half of a letter gives the place
    // behind it. In the last line, `end` is the extra entry for the end of the text. Of equally
    // near ones, the first wins.
    for (int32_t j = line.Begin; j <= end; ++j)
        if (std::abs(mCharacters[size_t(j)].Position.x - aPoint.x) <
            std::abs(mCharacters[size_t(nearest)].Position.x - aPoint.x))
            nearest = j;
    return nearest;
}

Vector2 TextLayout::Measure(std::string_view aText, TextStyle aStyle, float aWidth)
{
    Setter setter(aText, aStyle);
    setter.Break(aWidth * aStyle.PixelsPerUnit);
    return setter.Size() / aStyle.PixelsPerUnit;
}

std::vector<std::string_view> TextLayout::Pages(std::string_view aText, const TextStyle &aStyle, const Vector2 &aRoom)
{
    Setter setter(aText, aStyle);
    setter.Break(aStyle.Wraps ? aRoom.x * aStyle.PixelsPerUnit : 0);
    // The pages are views into `aText`, not copies, and are valid as long as its characters are.
    return setter.Pages(aRoom.y * aStyle.PixelsPerUnit);
}
}
