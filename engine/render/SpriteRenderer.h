#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Sprite.h"

namespace Engine
{
/// Shows a sprite, with its pivot where the object is.
class SpriteRenderer : public Drawable, public ShowsSprite
{
public:
    Ref<Engine::Sprite> Sprite;
    /// The sprite's colours and alpha are multiplied by it.
    Engine::Color Color;
    /// Mirror it about its pivot.
    bool FlipX = false;
    bool FlipY = false;

    Engine::Bounds Bounds() const override;
    bool IsFor(const Camera *aCamera) const override;
    int32_t Kind() const override { return Sprite->Texture->InstanceId(); }
    void Draw(Painter &aPainter) override;
    void SetSprite(Engine::Sprite *aSprite) override { Sprite = aSprite; }

private:
    /// Its middle as seen from the pivot, in the object's space, with that sprite.
    Vector2 Middle(const Engine::Sprite &aSprite) const
    {
        return (Vector2(0.5f) - aSprite.Pivot) * aSprite.Size() * Vector2(FlipX ? -1 : 1, FlipY ? -1 : 1);
    }
};
}
