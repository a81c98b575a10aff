/*
 * Casts a ray against one layer and keeps the hit only within a given distance.
 */
#include "client/objects/EngineOverrideFuncWrap.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Game::Shared
{
using Wrap = EngineOverrideFuncWrap;

static const auto description =
    Describe<Wrap>("Quillmark.Game.Shared.EngineOverrideFuncWrap")
        .Members<static_cast<bool (*)(const Ray &, RayHit &, float, int32_t)>(&Wrap::PhysicsRaycast),
                 static_cast<bool (*)(const Vector3 &, const Vector3 &, RayHit &, float, int32_t)>(
                     &Wrap::PhysicsRaycast)>();

bool Wrap::PhysicsRaycast(const Ray &aRay, RayHit &aHitInfo, float aMaxDistance, int32_t aLayer)
{
    // Layer 3 gives the mask 8. The shift takes the lowest five bits, so 35 gives 8 too.
    aHitInfo = Physics::Cast(aRay, aLayer == -1 ? ~1 : int32_t(1u << (aLayer & 31)));
    if (aHitInfo.Collider && aHitInfo.Distance <= aMaxDistance) return true;
    // Without this, a hit beyond the distance would stay in aHitInfo.
    aHitInfo = {};
    return false;
}
}
