/*
 * Looks a sprite up by walking the atlas's list in order: empty references are passed over, and
 * the first of equal names wins.
 */
#include "engine/render/SpriteAtlas.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<SpriteAtlas, Asset>("Engine.SpriteAtlas").Members<&SpriteAtlas::Sprites, &SpriteAtlas::GetSprite>();

Sprite *SpriteAtlas::GetSprite(const std::string &aName) const
{
    for (const Ref<Sprite> &sprite : Sprites)
        if (sprite && sprite->Name() == aName) return sprite.Get();
    return nullptr;
}
}
