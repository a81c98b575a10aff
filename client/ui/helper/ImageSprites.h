#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"

namespace Quillmark::UI
{
/// Puts pictures on images by their names. The page keeps what is loaded; without one, it is kept until the lowest page
/// closes. Native sizes are a unit for each pixel.
class ImageSprites
{
public:
    /// Of an atlas such as "ui/title_i18nJP", whose name tells its locale, the image follows the player's.
    static void SetImage(Engine::Image *aImage, const std::string &aSprite, const std::string &aAtlas, bool aIsNative,
                         Engine::Object *aPage);
    /// "atlas@sprite".
    static void SetImageByPath(Engine::Image *aImage, const std::string &aPath, bool aIsNative, Engine::Object *aPage);
    /// Of a picture that is no atlas: the sprite that is called like its file.
    static void SetSprite(Engine::Image *aImage, const std::string &aPath, bool aIsNative, Engine::Object *aPage);
    static void SetRawImage(Engine::RawImage *aImage, const std::string &aPath, bool aIsNative, Engine::Object *aPage);

    /// A sprite as it is, a texture as a whole with that pivot; none for all else.
    static Engine::Sprite *GetSprite(Engine::Object *aAsset, const Engine::Vector2 &aPivot);
};
}
