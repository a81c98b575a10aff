#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

namespace Engine
{
/// A texture, or a part of it, as it is shown in the world and on screens.
///
/// Every picture has sprites as sub-assets: one of the whole picture, called like the file without its extension,
/// unless a file beside it says otherwise. For "walk.png" that is "walk.png.settings", with fields of
/// `PictureSettings`.
class Sprite : public Asset
{
public:
    /// The whole texture, with its middle as pivot.
    static Sprite *Of(Engine::Texture *aTexture, float aPixelsPerUnit);
    /// The same with another pivot. Whoever asks for it again gets the same one, and it ends with the texture.
    static Sprite *Whole(Engine::Texture &aTexture, const Vector2 &aPivot);

    Ref<Engine::Texture> Texture;
    /// In the texture's pixels, from its lower left corner.
    Engine::Rect Rect;
    /// The point that is where the object is, in parts of the size.
    Vector2 Pivot{0.5f, 0.5f};
    /// Pixels at the left, bottom, right and top that keep their size when the sprite is stretched.
    Vector4 Border{};
    float PixelsPerUnit = 100;

    Vector2 Size() const { return Rect.Size / PixelsPerUnit; }
};

/// Components that show one sprite, in the world or on a screen.
class ShowsSprite
{
public:
    virtual void SetSprite(Sprite *aSprite) = 0;

protected:
    ~ShowsSprite() = default;
};

/// How a sprite is cut out of a picture.
struct SpriteSettings
{
    /// Without one, the file's name with a number behind it: "walk_0".
    std::string Name;
    Engine::Rect Rect;
    Vector2 Pivot{0.5f, 0.5f};
    Vector4 Border{};
};

struct PictureSettings
{
    float PixelsPerUnit = 100;
    Texture::EWrap Wrap = Texture::EWrap::CLAMP;
    bool IsSmooth = true;
    /// The pivot of the whole picture, and of all cells of a grid.
    Vector2 Pivot{0.5f, 0.5f};
    Vector4 Border{};

    /// The frames of an animation that stand side by side: cut row after row from the top, from left to right. At other
    /// sizes than their own, pixels at the edges mix with those next to them: leave a clear border around each frame.
    int32_t Columns = 1, Rows = 1;
    /// Sprites that are cut out one by one, in place of all that.
    std::vector<SpriteSettings> Sprites;
};
}
