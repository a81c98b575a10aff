/*
 * Holds the fixed words of a text markup as compile-time string views, so that they can be
 * compared without allocating; the comparison minds upper and lower case.
 */
#pragma once

#include <cstdint>
#include <string_view>

namespace Quillmark::Framework::UI
{
/// The words of the markup that `QMRichText` shows; `Parser` tells what they mean.
class Define
{
public:
    enum class LabelElementType : int32_t
    {
        // Text is 0 and Image is 1; a kind put in before them would shift these numbers.
        Text,
        Image,
    };

    using Word = std::string_view;
    static constexpr Word LabelElementAttrType = "type", LabelElementAttrFont = "font", LabelElementAttrSize = "size",
                          LabelElementAttrColor = "color", LabelElementAttrFontStyle = "style",
                          LabelElementAttrOutlineColor = "outlineColor",
                          LabelElementAttrOutlineDistanceX = "outlineDisX",
                          LabelElementAttrOutlineDistanceY = "outlineDisY", LabelElementAttrParams = "params";
    static constexpr Word LabelElementAttrPath = "path", LabelElementAttrScale = "scale",
                          LabelElementAttrScaleX = "scaleX", LabelElementAttrScaleY = "scaleY",
                          LabelElementAttrSizeX = "sizeX", LabelElementAttrSizeY = "sizeY";

    // One word stands for the whole style, so bold with italic is "bi" and not a "b" beside an
    // "i".
    static constexpr Word FontStyleBold = "b", FontStyleItalic = "i", FontStyleBoldAndItalic = "bi",
                          FontStyleNormal = "n";
    static constexpr Word TextTypeNormal = "normal", TextTypeUnderline = "underline";
};
}
