/*
 * Measures how wide a string gets in a font, and puts a sprite from the asset manager into an
 * image. Both width functions meet in the one that takes a font, so a name and a loaded font are
 * measured alike.
 */
#include "client/ui/text/RichTextUtils.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::UI
{
static constexpr auto WITH_FONT =
    static_cast<float (*)(const std::string &, Font *, int32_t, EFontStyle)>(&RichTextUtils::GetTextWidth);
static constexpr auto WITH_NAME =
    static_cast<float (*)(const std::string &, const std::string &, int32_t, EFontStyle)>(&RichTextUtils::GetTextWidth);
static const auto description = Describe<RichTextUtils>("Quillmark.Framework.UI.RichTextUtils")
                                    .Members<WITH_FONT, WITH_NAME, &RichTextUtils::SetSprite>();

float RichTextUtils::GetTextWidth(const std::string &aStr, Font *aFont, int32_t aFontSize, EFontStyle aFontStyle)
{
    // A screen of 2668 x 1500 gives 2 along both axes; one of 2668 x 750 gives 2 and 1, and the
    // smaller counts.
    const Vector2 screen = Screen::Size() / Vector2(1334, 750);
    TextStyle style{.Font = aFont, .Size = float(aFontSize), .Style = aFontStyle, .Color = {}};
    // The floor keeps the scale above 0 when the screen has no size.
    style.PixelsPerUnit = std::max(std::min(screen.x, screen.y), 0.001f);
    return TextLayout::Measure(aStr, style).x;
}

float RichTextUtils::GetTextWidth(const std::string &aStr, const std::string &aFontName, int32_t aFontSize,
                                  EFontStyle aFontStyle)
{
    Font *font = aFontName.empty() ? nullptr : AssetMgr::GetAssetFont(aFontName, nullptr);
    return GetTextWidth(aStr, font, aFontSize, aFontStyle);
}

void RichTextUtils::SetSprite(ViewElementImage *aImage, const std::string &aStr)
{
    if (!aImage || aStr.empty()) return;
    // A sprite that isn't found leaves the old one in place.
    if (Sprite *sprite = AssetMgr::GetAssetSprite(aStr, nullptr)) aImage->SetSprite(sprite);
}
}
