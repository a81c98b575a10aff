#pragma once

#include "client/world/sprites/SpriteAnim.h"
#include "client/world/sprites/SpriteStatic.h"

namespace Quillmark::Framework::SpriteAsset
{
/// Gives objects what they need to show the figure on them. None, and nothing changes, where there is no such figure.
class SpriteUtils
{
public:
    /// Has the object's figure show on a canvas. None if there is no figure.
    static SpriteAssetBase *GenerateSpriteImage(Engine::SceneObject *aObject);
    /// Has the object's figure show in the world. None if there is no figure.
    static SpriteAssetBase *GenerateSpriteRenderer(Engine::SceneObject *aObject);
    static SpriteAnim *GenerateSpriteAnimRender(Engine::SceneObject *aObject);
    static SpriteStatic *GenerateSpriteStaticRender(Engine::SceneObject *aObject);

    /// A new renderer with a sprite, or with all of a texture.
    static Engine::SpriteRenderer *GenerateSpriteRenderer(Engine::SceneObject *aObject, Engine::Object *aAsset,
                                                          const Engine::Vector2 &aPivot);
};
}
