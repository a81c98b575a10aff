#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{
/// What a ray has met first; without a collider, it met nothing.
struct RayHit
{
    Vector3 Point{};
    /// Away from the collider, of length 1.
    Vector3 Normal{};
    /// The triangle of a mesh collider, from 0; otherwise -1.
    int32_t FaceIndex = -1;
    float Distance = 0;
    /// Of mesh colliders.
    Vector2 TextureCoordinate{};
    Ref<Engine::Collider> Collider;
};

/// The solid side of the world: all active colliders.
class Physics
{
public:
    /// Rays pass through objects of this layer unless they ask for it.
    static constexpr int32_t IGNORED_LAYER = 2;
    static constexpr int32_t USUAL_LAYERS = ~(1 << IGNORED_LAYER);

    /// Finds the nearest collider that the ray comes upon from outside, on layers that are given a bit each.
    static RayHit Cast(const Ray &aRay, int32_t aLayers = USUAL_LAYERS);
    /// All that it comes upon, in any order.
    static std::vector<RayHit> CastThrough(const Ray &aRay, int32_t aLayers = USUAL_LAYERS);
    /// All colliders whose own bounds touch these.
    static std::vector<Collider *> Near(const Bounds &aBounds);

private:
    friend class Collider;

    /// It has come, or has another shape.
    static void Mark(const Collider &aCollider);
    /// Brings the colliders that have moved since the last time to their new places.
    static void Follow();
    static void Place(Collider &aCollider);
    static void Remove(Collider &aCollider);

    class Search;
    class Nearest;
    class All;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::RayHit> = true;
