#pragma once

#include "client/ui/text/LabelElements.h"

namespace Quillmark::Framework::UI
{
/// Reads the markup of `QMRichText`:
///
///   <text color=#ff8800 size=20 style=b type=underline params=shop>To the shop</text>
///   <image path=UI/coin.png size=0.3 />
///
/// Values end at the first blank; `LabelElementText` and `LabelElementImage` list them. A line break, real or written
/// as "\n", cuts a text into several elements. What stands outside of these two tags is left out, and other tags are
/// text like any other.
class Parser
{
public:
    void Parse(const std::string &aRichTextStr, LabelElements &aLabelElementList);

private:
    /// A text that isn't closed yet.
    struct Open
    {
        std::string_view Attributes;
        size_t Start; // of what it holds
    };

    void AddTexts(const Open &aOpen, std::string_view aContent, LabelElements &aList);
    void ApplyAttributes(std::string_view aText, LabelElementBase &aElement);

    std::vector<Open> mOpen;
    int32_t mRefused = 0;
};
}
