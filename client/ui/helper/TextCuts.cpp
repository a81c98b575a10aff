/*
 * Cuts texts by measuring them in a label's own style. The two Intercept methods share one
 * measurement and differ in the style they hand to it, while FlipOver leaves the division to the
 * layout and the label's size.
 */
#include "client/ui/helper/TextCuts.h"

#include "client/core/EnvPath.h"
#include "client/ui/text/SpriteText.h"

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
std::string Beginning(const std::string &aText, TextStyle aStyle, double aRoom)
{
    constexpr double ROUNDING = 0.01;
    // Laid out as one endless line, so that the widths of all characters can be summed.
    aStyle.Wraps = aStyle.IsCut = false;
    TextLayout layout;
    layout.Set(aText, aStyle, {});
    double width = 0;
    // The first character that goes over the room ends the text before its first byte. With a room
    // of 30 and widths of 12, the sums are 12, 24 and 36, so two characters stay.
    for (const TextLayout::Character &character : layout.Characters())
        if ((width += character.Width) > aRoom + ROUNDING) return aText.substr(0, character.Byte);
    return aText;
}
}

std::string TextCuts::InterceptTextLength(const Label *aText, int32_t aWidth, int32_t aRow)
{
    if (!aText) return "";
    TextStyle style = aText->StyleHere();
    style.HasMarkup = false;
    style.Style = EFontStyle::NORMAL;
    // Multiplied as doubles, so large numbers can't overflow an integer.
    return Beginning(aText->Text(), style, double(aWidth) * aRow);
}

std::string TextCuts::InterceptLength(const Label *aText, float aWidth, int32_t aRow)
{
    return aText ? Beginning(aText->Text(), aText->StyleHere(), double(aWidth) * aRow) : "";
}

std::vector<std::string> TextCuts::FlipOver(Label *aText, const std::string &aContent)
{
    if (!aText) return {};
    TextStyle style = aText->StyleHere();
    style.HasMarkup = false; // the parts hold all characters, tags included
    aText->SetMarkup(true);
    const auto pages = TextLayout::Pages(aContent, style, aText->Rect().Size());
    return {pages.begin(), pages.end()};
}

std::string TextCuts::ReplaceRichText(const std::string &aText)
{
    return Framework::Enviornment::Replaced(SpriteText::ReplaceRichText(aText), " ", "");
}
}
