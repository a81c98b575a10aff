#pragma once

#include "engine/render/SpriteAtlas.h"

namespace Quillmark::UI
{
/// What scripts need for pictures on screens.
class UIHelper
{
public:
    static constexpr const char *ExtAtlas = ".spriteatlas";

    /// None, which is logged, if there is none. The page keeps the reference; without one, it is kept until the lowest
    /// page closes.
    static Engine::SpriteAtlas *LoadAtlas(const std::string &aAtlas, Engine::Object *aPage);
    /// Of "ui_i18nJP" it takes the variant of the current locale, such as "ui_i18nEN".
    static Engine::Sprite *LoadAtlasSprite(const std::string &aAtlas, const std::string &aSprite,
                                           Engine::Object *aPage);

    /// The locale's code has changed: shows the new variants.
    static void LocalChange();
    static std::string baseLocal, currentLocal;
};
}
