/*
 * Finds what a pointer meets among colliders: it casts a ray through the screen point, gives each
 * hit the layering of what is drawn there, and lets Topmost choose. Without an active camera on
 * the same object, or with one that has a Target, it finds nothing.
 */
#include "engine/physics/ColliderRaycaster.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<ColliderRaycaster, Raycaster>("Engine.ColliderRaycaster").Members<&ColliderRaycaster::Layers>();

/// What shows where the object is, for that camera.
static const Drawable *FindLook(const SceneObject &aObject, const Camera &aCamera)
{
    // The first active one that this camera shows decides for the whole object.
    const std::vector<Drawable *> looks = aObject.GetAllBelow<Drawable>();
    const auto look =
        std::ranges::find_if(looks, [&](const Drawable *aLook) { return aLook->IsActive() && aLook->IsFor(&aCamera); });
    return look == looks.end() ? nullptr : *look;
}

Raycaster::Hit ColliderRaycaster::Find(const Vector2 &aPoint) const
{
    Camera *camera = Owner().Get<Camera>();
    if (!camera || !camera->IsActive() || camera->Target) return {};
    const float near = camera->FieldOfView > 0 ? camera->Near : 0;
    const Vector3 from = camera->ScreenToWorld({aPoint, near}), to = camera->ScreenToWorld({aPoint, camera->Far});

    std::vector<Hit> hits;
    for (const RayHit &hit : Physics::CastThrough({from, to - from}, Layers & camera->Layers))
    {
        // The cast isn't limited to the far plane, so hits beyond it are dropped here.
        if (hit.Distance > glm::distance(from, to)) continue;
        SceneObject &object = hit.Collider->Owner();
        const Drawable *look = FindLook(object, *camera);
        // Without a look, the hit point itself gives the place in the order.
        const Layering place = look ? Layering::Of(*look, camera) : Layering::Of(hit.Point, *camera);
        const float distance = camera->WorldToScreen(hit.Point).z;
        hits.push_back({&object, camera, place, distance});
        if (Drawable::IsSolid(place.Rank)) hits.back().SolidDistance = distance;
    }
    Hit top = Topmost(hits);
    // The topmost needn't be the nearest solid one, so it carries the least solid distance of all
    // the hits.
    for (const Hit &hit : hits) top.SolidDistance = std::min(top.SolidDistance, hit.SolidDistance);
    return top;
}
}
