/*
 * Gets a sprite from whatever kind of asset is given, by trying one cast after another; aPivot
 * counts only for textures, and no asset quietly gives no sprite.
 */
#include "client/world/sprites/SpriteOf.h"

#include "client/core/Log.h"
#include "client/world/sprites/SpriteStatic.h"

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
Sprite *SpriteOf(Object *aAsset, const Vector2 &aPivot)
{
    if (!aAsset) return nullptr;
    if (auto *sprite = dynamic_cast<Sprite *>(aAsset)) return sprite;
    if (auto *texture = dynamic_cast<Texture *>(aAsset)) return Sprite::Whole(*texture, aPivot);
    const auto *object = dynamic_cast<const SceneObject *>(aAsset);
    if (const auto *figure = object ? object->Get<SpriteStatic>() : nullptr) return figure->GetDefaultSprite();
    // Scene objects without a SpriteStatic end up here too.
    Log::Fatal("GetSprite Error, " + aAsset->Name() + " incompatible SpriteType " + std::string(aAsset->Type().Name));
    return nullptr;
}
}
