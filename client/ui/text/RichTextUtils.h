#pragma once

#include "client/ui/text/ViewElements.h"

namespace Quillmark::Framework::UI
{
class RichTextUtils
{
public:
    /// In units of a screen of 1334 x 750, with whole pixels on the one that is there. No font is the standard one; a
    /// file's name is loaded.
    static float GetTextWidth(const std::string &aStr, Engine::Font *aFont, int32_t aFontSize,
                              Engine::EFontStyle aFontStyle);
    static float GetTextWidth(const std::string &aStr, const std::string &aFontName, int32_t aFontSize,
                              Engine::EFontStyle aFontStyle);
    /// Loads it; without a path, the image stays as it is.
    static void SetSprite(ViewElementImage *aImage, const std::string &aStr);
};
}
