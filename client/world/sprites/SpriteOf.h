#pragma once

#include "engine/render/Sprite.h"

namespace Quillmark::Framework::SpriteAsset
{
/// What an asset looks like: a sprite as it is, a texture as a whole with that pivot, an object by the first sprite of
/// its `SpriteStatic`. None for all else, which is logged, and without an asset. Nobody has to end it.
Engine::Sprite *SpriteOf(Engine::Object *aAsset, const Engine::Vector2 &aPivot);
}
