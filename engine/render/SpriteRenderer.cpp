/*
 * Turns a sprite and its object's matrix into one textured quad for the painter. `Bounds` and
 * `Draw` both place it through `Middle`, so the box and the picture stay together whatever the
 * pivot and flips.
 */
#include "engine/render/SpriteRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description =
    Describe<SpriteRenderer, Drawable>("Engine.SpriteRenderer")
        .Members<&SpriteRenderer::Sprite, &SpriteRenderer::Color, &SpriteRenderer::FlipX, &SpriteRenderer::FlipY>();

Bounds SpriteRenderer::Bounds() const
{
    const Engine::Sprite *sprite = Sprite.Get();
    // Middle and half size in the object's space: a sprite of 4 x 2 units with its pivot at (0, 0)
    // has both at (2, 1).
    const Engine::Bounds bounds =
        sprite ? Engine::Bounds{{Middle(*sprite), 0}, {sprite->Size() * 0.5f, 0}} : Engine::Bounds();
    return bounds.Through(Transform().ToWorld());
}

bool SpriteRenderer::IsFor(const Camera *aCamera) const
{
    const Engine::Sprite *sprite = aCamera ? Sprite.Get() : nullptr;
    return sprite && sprite->Texture;
}

// Needs a sprite with a texture, which is what `IsFor` tests; nothing is checked again here.
void SpriteRenderer::Draw(Painter &aPainter)
{
    const Engine::Sprite &sprite = *Sprite;
    Texture &texture = *sprite.Texture;
    const Matrix &place = Transform().ToWorld();
    const Vector3 x(place[0]), y(place[1]);
    const Vector2 half = sprite.Size() * 0.5f, middle = Middle(sprite);
    const Vector3 center = Vector3(place[3]) + x * middle.x + y * middle.y, right = x * half.x, up = y * half.y;

    const Vector2 scale = 1.0f / Vector2(texture.Width(), texture.Height());
    Vector2 from = sprite.Rect.Position * scale, to = sprite.Rect.Max() * scale;
    // Only the texture's coordinates are swapped, the corners keep their order. `Middle` has
    // already moved the quad to the other side of the pivot.
    if (FlipX) std::swap(from.x, to.x);
    if (FlipY) std::swap(from.y, to.y);

    // Doubled because the lengths below are halves. A side of 1 unit at 60 pixels per unit gives
    // 0.5 * 120 = 60; for 100 texels that is under 70, so mipmaps are needed.
    const float pixels = aPainter.PixelsPerUnit(center) * 2;
    const auto isSmall = [&](const Vector3 &aHalf, float aTexels)
    { return glm::length(aHalf) * pixels < aTexels * 0.7f; };
    const Pixel color = ToPixel(Color);
    aPainter.Add({Vertex{center - right - up, color, from}, Vertex{center - right + up, color, {from.x, to.y}},
                  Vertex{center + right + up, color, to}, Vertex{center + right - up, color, {to.x, from.y}}},
                 {.Material = Material(),
                  .Picture = &texture,
                  .NeedsMipmaps = isSmall(right, sprite.Rect.Size.x) || isSmall(up, sprite.Rect.Size.y)});
}
}
