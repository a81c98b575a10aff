#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Sprite.h"

#include <vector>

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
    /// Higher ones are drawn over lower ones, equal ones from far to near.
    int32_t Order = 0;

    /// Its middle as seen from the pivot, in the object's space, with that sprite.
    Vector2 Middle(const Engine::Sprite &aSprite) const
    {
        return (Vector2(0.5f) - aSprite.Pivot) * aSprite.Size() * Vector2(FlipX ? -1 : 1, FlipY ? -1 : 1);
    }
    Engine::Bounds Bounds() const override;
    void SetSprite(Engine::Sprite *aSprite) override { Sprite = aSprite; }

    static const std::vector<SpriteRenderer *> &Active();

    void OnEnable() override;
    void OnDisable() override;

private:
    size_t mPlace = 0; // in the list of active ones
};
}
