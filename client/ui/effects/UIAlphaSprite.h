#pragma once

#include "engine/ui/Image.h"

namespace Quillmark::Framework::UI
{
/// Shows a window of a second picture in the shape of an image's sprite, with a material whose shader knows both:
/// "_ImageTex" is the second one, "_UVAlphaRect" and "_UVShowRect" are the parts of both, by their corner and size.
class UIAlphaSprite : public Engine::Component
{
public:
    /// The image gets a copy of its own. Without one, it keeps what it has.
    Engine::Ref<Engine::Material> MaterialTemp;
    /// The window is as large as this.
    Engine::Ref<Engine::RectTransform> Transform;
    /// The image on the same object, unless another one was set.
    Engine::Ref<Engine::Image> Image;
    /// The second picture: the sprite if there are both.
    Engine::Ref<Engine::Sprite> ImageSprite;
    Engine::Ref<Engine::Texture> ImageTexture;
    /// In the second picture, where the window begins, in pixels, and how many of them a unit shows.
    Engine::Vector2 Pivot{};
    float Scale = 1;

    /// A texture; or a sprite or a `SpriteStatic`, which stays the one that is shown.
    void SetImage(Engine::Object *aAsset);
    void SetPivotInfo(const Engine::Vector2 &aStart, float aScale);

    void OnCreate() override;
    void OnUpdate() override;

protected:
    void OnEnd() override;

private:
    Engine::Ref<Engine::Material> mOwnMaterial;
};
}
