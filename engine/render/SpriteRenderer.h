#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Texture.h"

#include <vector>

namespace Engine
{
/// Shows a texture, with its middle where the object is.
class SpriteRenderer : public Drawable
{
public:
    Ref<Engine::Texture> Texture;
    /// The texture's colours and alpha are multiplied by it.
    Engine::Color Color;
    bool FlipX = false;
    bool FlipY = false;
    /// Higher ones are drawn over lower ones, equal ones from far to near.
    int32_t Order = 0;
    /// How many of the texture's pixels make one unit of the object's space.
    float PixelsPerUnit = 100;

    /// From the middle to its right and upper edge, in the object's space, with that texture.
    Vector2 HalfSize(const Engine::Texture &aTexture) const
    {
        return Vector2(aTexture.Width(), aTexture.Height()) * (0.5f / PixelsPerUnit);
    }
    Engine::Bounds Bounds() const override;

    static const std::vector<SpriteRenderer *> &Active();

    void OnEnable() override;
    void OnDisable() override;

private:
    size_t mPlace = 0; // in the list of active ones
};
}
