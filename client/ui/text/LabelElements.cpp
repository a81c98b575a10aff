/*
 * Takes attributes, already split into key and value, into the fields of a text or image element.
 * Both SetValue methods compare the key with the names in Define and convert the value with the
 * helpers above them. They differ in what a bad value does: a number becomes 0, a font style stays
 * as it was, and both count as accepted, while a bad colour is refused like an unknown key.
 */
#include "client/ui/text/LabelElements.h"

#include "engine/coding/ParseNumber.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
/// 0 for what is none.
template <class T>
T ToNumber(std::string_view aText)
{
    // One plus sign is dropped before parsing, so "+5" gives 5. "++5" still has one left when
    // ParseNumber gets it.
    if (aText.starts_with('+')) aText.remove_prefix(1);
    return ParseNumber<T>(aText).value_or(0);
}

bool ReadColor(const std::string &aText, Color &aColor)
{
    // The target is written only after a successful parse, so a bad colour leaves the default or
    // an earlier value in place.
    const std::optional<Color> color = ParseColor(aText);
    if (color) aColor = *color;
    return color.has_value();
}

EFontStyle ReadStyle(std::string_view aText, EFontStyle aOtherwise)
{
    if (aText == Define::FontStyleNormal) return EFontStyle::NORMAL;
    if (aText == Define::FontStyleBold) return EFontStyle::BOLD;
    if (aText == Define::FontStyleItalic) return EFontStyle::ITALIC;
    if (aText == Define::FontStyleBoldAndItalic) return EFontStyle(int(EFontStyle::BOLD) | int(EFontStyle::ITALIC));
    return aOtherwise;
}
}

bool LabelElementText::SetValue(std::string_view aKey, const std::string &aValue)
{
    bool isFine = true;
    if (aKey == Define::LabelElementAttrType) Type = aValue;
    else if (aKey == Define::LabelElementAttrFont) FontName = aValue;
    else if (aKey == Define::LabelElementAttrSize) Size = ToNumber<int32_t>(aValue);
    else if (aKey == Define::LabelElementAttrColor) isFine = ReadColor(aValue, Color);
    else if (aKey == Define::LabelElementAttrFontStyle) FontStyle = ReadStyle(aValue, FontStyle);
    else if (aKey == Define::LabelElementAttrOutlineColor) isFine = ReadColor(aValue, OutlineColor);
    else if (aKey == Define::LabelElementAttrOutlineDistanceX) OutlineDisX = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrOutlineDistanceY) OutlineDisY = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrParams) Params = aValue;
    else isFine = false;
    // Outlines have no switch of their own: an accepted key that starts with "outline" turns them
    // on. With a refused colour the flag stays as it was, and no later attribute clears it.
    IsSetOutline |= aKey.starts_with("outline") && isFine;
    return isFine;
}

bool LabelElementImage::SetValue(std::string_view aKey, const std::string &aValue)
{
    bool isFine = true;
    // Attributes apply in the order they are written. The keys for both axes overwrite what was
    // set for one, so a common scale of 2 followed by 3 for X gives 3 and 2, but the other way
    // round gives 2 and 2.
    if (aKey == Define::LabelElementAttrPath) Path = aValue;
    else if (aKey == Define::LabelElementAttrScale) Scale = ScaleX = ScaleY = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrScaleX) ScaleX = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrScaleY) ScaleY = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrSize) Size = SizeX = SizeY = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrSizeX) SizeX = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrSizeY) SizeY = ToNumber<float>(aValue);
    else if (aKey == Define::LabelElementAttrColor) isFine = ReadColor(aValue, Color);
    else if (aKey == Define::LabelElementAttrParams) Params = aValue;
    else isFine = false;
    return isFine;
}
}
