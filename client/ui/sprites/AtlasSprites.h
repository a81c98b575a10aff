#pragma once

#include "engine/render/SpriteAtlas.h"

namespace Quillmark::UI
{
/// Sprites by their atlas and name, in the variant of the current locale.
class AtlasSprites
{
public:
    static constexpr const char *ExtAtlas = ".spriteatlas";

    /// None, which is logged, if there is none. The page keeps the reference; without one, it is kept until the lowest
    /// page closes.
    static Engine::SpriteAtlas *LoadAtlas(const std::string &aAtlas, Engine::Object *aPage);
    /// Of "ui_i18nJP" it takes the variant of the current locale, such as "ui_i18nEN".
    static Engine::Sprite *LoadAtlasSprite(const std::string &aAtlas, const std::string &aSprite,
                                           Engine::Object *aPage);

    /// Codes such as "JP". `LocalizationAltas::LocalChange` shows the variants of another one.
    static std::string baseLocal, currentLocal;
};
}
