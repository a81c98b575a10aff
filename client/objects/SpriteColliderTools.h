#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Game::Instance
{
/// Gives flat figures a shape to touch. Without an object, each only logs a warning.
class SpriteColliderTools
{
public:
    enum EColliderType : int32_t
    {
        BOX = 1,
        POLYGON,
        CAPSULE,
        CIRCLE,
        ANOTHER_CAPSULE,
    };

    /// The object's collider of that type, which is added if it has none, becomes a trigger or solid.
    static void AddCollider2D(Engine::SceneObject *aObject, bool aIsTrigger, int32_t aColliderType);
    /// Sets the size of the object's box collider, or else of its capsule. Others stay as they are, here and below.
    static void SetColliderSize(Engine::SceneObject *aObject, const Engine::Vector2 &aSize);
    static void SetColliderOffset(Engine::SceneObject *aObject, const Engine::Vector2 &aOffset);
    /// Colliders notice each other only if one of them has a body. Nothing but code moves this one.
    static void AddRigibody2D(Engine::SceneObject *aObject);
};
}
