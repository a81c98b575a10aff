#pragma once

#include "engine/physics/Physics.h"

namespace Quillmark::Game::Shared
{
/// The engine's own functions for scripts that name a single layer.
class EngineOverrideFuncWrap
{
public:
    /// Whether the ray meets something on that layer, and what. With -1, on all layers but the first.
    static bool PhysicsRaycast(const Engine::Ray &aRay, Engine::RayHit &aHitInfo, float aMaxDistance, int32_t aLayer);
    static bool PhysicsRaycast(const Engine::Vector3 &aOrigin, const Engine::Vector3 &aDirection,
                               Engine::RayHit &aHitInfo, float aMaxDistance, int32_t aLayer)
    {
        return PhysicsRaycast({aOrigin, aDirection}, aHitInfo, aMaxDistance, aLayer);
    }
};
}
