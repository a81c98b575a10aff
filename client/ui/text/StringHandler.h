#pragma once

#include <string>
#include <vector>

namespace Quillmark::Framework::UI
{
/// A text whose lines can be transparent, each as much as it likes. Those that have never been shown are empty lines.
class StringHandler
{
public:
    /// Tags may begin in one line and end in another.
    explicit StringHandler(const std::string &aText);

    size_t LineCount() const { return mLines.size(); }
    /// Between 0 and 1. False if nothing looks different now.
    bool SetAlpha(size_t aLine, float aAlpha);
    /// Gives that alpha to all lines that are less transparent.
    bool Fade(float aAlpha);
    /// Makes the text as if it had never been shown.
    void Hide();
    /// With the tags that make it so.
    std::string GetString() const;

private:
    struct Tag;
    struct Line
    {
        /// With the tags that began in an earlier line and count on; colours are written as "<color=#ff8800>".
        std::string Source{};
        /// A colour in the text: the place behind its digits, and its own alpha.
        struct Color
        {
            size_t End;
            int32_t Alpha;
        };
        std::vector<Color> Colors{};
        int32_t Alpha = -1;
        std::string Shown{};

        void Open(const Tag &aTag);
    };

    bool Show(Line &aLine, int32_t aAlpha);

    std::vector<Line> mLines;
};
}
