#pragma once

#include "engine/render/Vertex.h"
#include "engine/text/Font.h"
#include "engine/text/Markup.h"

#include <string_view>

namespace Engine
{
enum class ETextAnchor : int32_t
{
    UPPER_LEFT,
    UPPER_CENTER,
    UPPER_RIGHT,
    MIDDLE_LEFT,
    MIDDLE_CENTER,
    MIDDLE_RIGHT,
    LOWER_LEFT,
    LOWER_CENTER,
    LOWER_RIGHT,
};

/// How a text is set.
struct TextStyle
{
    Ref<Engine::Font> Font;
    float Size = 24;
    EFontStyle Style = EFontStyle::NORMAL;
    Engine::Color Color;
    ETextAnchor Anchor = ETextAnchor::UPPER_LEFT;
    /// Lines are so many times as far apart as the font wants them.
    float LineSpacing = 1;
    /// Letters stand so much further apart, in hundredths of the size. Lines break as if they didn't, and none moves
    /// where some were left out.
    float LetterSpacing = 0;
    /// Tags as `Markup` describes them are followed.
    bool HasMarkup = true;
    /// Lines that are too long go on below; otherwise they leave the rect.
    bool Wraps = true;
    /// Lines that don't fit into the rect are left out, all but the first.
    bool IsCut = true;
    /// By what is drawn, and not by the room that the font keeps above and below.
    bool IsAlignedByShape = false;
    /// From distances to the letters' edges: sharp at any size, and outlines cost nothing.
    bool IsDistance = false;
    /// Tags make no letter and no picture larger than that.
    float Largest = Markup::LARGEST;
    /// Letters are drawn for pixels of that size, and stand on whole ones.
    float PixelsPerUnit = 1;
};

/// A text set into a rect: where each character is, and the corners to draw it with. What it measures and what it draws
/// are the same.
class TextLayout
{
public:
    struct Character
    {
        /// Where the pen was, on the line that the letters stand on.
        Vector2 Position{};
        float Width = 0;
        /// Where it begins in the text.
        uint32_t Byte = 0;
        int32_t Link = -1;
    };
    struct Line
    {
        /// The first character, and the one after the last.
        int32_t Begin = 0, End = 0;
        float Top = 0, Height = 0, Width = 0;
    };

    void Set(std::string_view aText, const TextStyle &aStyle, const Rect &aRect);

    /// Four corners for each character, tags and line breaks included, which have no extent: upper left, upper right,
    /// lower right, lower left. Of a text that was cut there are fewer.
    const std::vector<Quad> &Quads() const { return mQuads; }
    /// A last one stands for the end.
    const std::vector<Character> &Characters() const { return mCharacters; }
    const std::vector<Line> &Lines() const { return mLines; }
    /// What stands behind "link=" in the tags.
    const std::vector<std::string> &Links() const { return mLinks; }

    /// The number of the character before which the pen is nearest to that point.
    int32_t NearestTo(const Vector2 &aPoint) const;
    int32_t LineOf(int32_t aCharacter) const;
    /// The room of the characters from one number up to another: a rect for each line that they are in, as high as
    /// that.
    std::vector<Rect> RoomOf(int32_t aBegin, int32_t aEnd) const;

    /// The room that the text takes: in lines as they are written, or no wider than that.
    static Vector2 Measure(std::string_view aText, TextStyle aStyle, float aWidth = 0);
    /// The whole text in parts, as many lines in each as fit into that room.
    static std::vector<std::string_view> Pages(std::string_view aText, const TextStyle &aStyle, const Vector2 &aRoom);

private:
    class Setter;

    std::vector<Quad> mQuads;
    std::vector<Character> mCharacters;
    std::vector<Line> mLines;
    std::vector<std::string> mLinks;
};
}
