#pragma once

#include "client/world/sprites/SpriteAnim.h"
#include "client/world/sprites/SpriteStatic.h"

namespace Quillmark::Framework::SpriteAsset
{
/// Gives objects what they need to show the figure on them. None, and nothing changes, where there is no such figure.
class SpriteUtils
{
public:
    /// Adds a figure that is seen on a canvas.
    static SpriteAssetBase *GenerateSpriteImage(Engine::SceneObject *aObject);
    /// Adds a figure that is seen in the world.
    static SpriteAssetBase *GenerateSpriteRenderer(Engine::SceneObject *aObject);
    static SpriteAnim *GenerateSpriteAnimRender(Engine::SceneObject *aObject);
    static SpriteStatic *GenerateSpriteStaticRender(Engine::SceneObject *aObject);

    /// A new renderer with a sprite, or with all of a texture.
    static Engine::SpriteRenderer *GenerateSpriteRenderer(Engine::SceneObject *aObject, Engine::Object *aAsset,
                                                          const Engine::Vector2 &aPivot);
};
}
