#pragma once

#include "engine/render/Sprite.h"

namespace Engine
{
/// Sprites that belong together, by name.
///
///   { "type": "Engine.SpriteAtlas", "Sprites": ["Assets/UI/coin.png", "Assets/UI/icons.png[sword]"] }
class SpriteAtlas : public Asset
{
public:
    std::vector<Ref<Sprite>> Sprites;
    /// None if there is no such sprite.
    Sprite *GetSprite(const std::string &aName) const;
};
}
