/*
 * Ranks what pointers meet and keeps the list of enabled raycasters. Layerings compare field by
 * field in the order of their declaration, so lying over all cameras outweighs the camera's order,
 * and that outweighs rank and nearness.
 */
#include "engine/render/Raycaster.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto description = Describe<Raycaster, Component>("Engine.Raycaster");

static std::vector<Raycaster *> active;

Layering Layering::Of(const Drawable &aWhat, const Camera *aCamera)
{
    Layering place = aCamera ? Of(aWhat.Place(), *aCamera) : Layering();
    place.Rank = aWhat.Rank();
    place.Kind = aWhat.Kind();
    place.Id = aWhat.InstanceId();
    return place;
}

Layering Layering::Of(const Vector3 &aPoint, const Camera &aCamera)
{
    // The camera's own position is left out, as it would shift all its distances alike. Negated
    // below, the nearer is the greater: -3 beats -5.
    const float distance = glm::dot(aCamera.Forward(), aPoint);
    return {.IsOverCameras = false,
            .CameraOrder = aCamera.Order,
            .CameraId = aCamera.InstanceId(),
            .Rank = Drawable::USUAL_RANK,
            .Nearness = std::isfinite(distance) ? -distance : 0}; // NaN can't be compared
}

Raycaster::Hit Raycaster::Topmost(std::span<const Hit> aHits)
{
    const auto isCovered = [&](const Hit &aHit)
    {
        // Strictly less, so that a solid thing doesn't cover itself; distances from different
        // cameras don't compare.
        return std::ranges::any_of(aHits, [&](const Hit &aOther)
                                   { return aOther.Camera == aHit.Camera && aOther.SolidDistance < aHit.Distance; });
    };
    Hit top;
    for (const Hit &hit : aHits)
        if (hit.Object && (!top.Object || top.Place < hit.Place) && !isCovered(hit)) top = hit;
    return top;
}

const std::vector<Raycaster *> &Raycaster::Active() { return active; }
void Raycaster::OnEnable() { active.push_back(this); }
void Raycaster::OnDisable() { std::erase(active, this); }
}
