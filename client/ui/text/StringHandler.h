#pragma once

#include <string>
#include <vector>

namespace Quillmark::Framework::UI
{
/// A text whose lines can be transparent, each as much as it likes. Those that have never been shown are empty lines.
class StringHandler
{
public:
    explicit StringHandler(const std::string &aText);

    size_t LineCount() const { return mLines.size(); }
    /// Between 0 and 1. False if nothing looks different now.
    bool SetAlpha(float aAlpha);
    bool SetAlpha(size_t aLine, float aAlpha);
    /// As if it had never been shown.
    void Hide();
    /// With the tags that make it so.
    const std::string &GetString();

private:
    struct Line
    {
        std::string Source;
        /// Behind the digits of each "<color=#ff8800>".
        std::vector<size_t> Colors;
        int32_t Alpha = -1;
        std::string Shown;
    };

    std::vector<Line> mLines;
    std::string mString;
    bool mIsOld = true;
};
}
