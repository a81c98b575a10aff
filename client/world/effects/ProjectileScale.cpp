/*
 * Scales an object in a straight line with its distance from a camera along the world's z axis;
 * the subclasses choose the camera, the range and when it runs.
 */
#include "client/world/effects/ProjectileScale.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

using namespace Engine;

static const auto base = Describe<ProjectileScaler, Component>("ProjectileScaler")
                             .Members<&ProjectileScaler::EndToFirstScaleX, &ProjectileScaler::EndToFirstScaleY,
                                      &ProjectileScaler::EndToFirstScaleZ>();
static const auto own = Describe<ProjectileScale, ProjectileScaler>("ProjectileScale");
static const auto editors = Describe<EditorProjectileScale, ProjectileScaler>("EditorProjectileScale")
                                .Members<&EditorProjectileScale::targetCamera>();

void ProjectileScaler::ScaleFrom(const Camera *aCamera, float aBegin, float aEnd)
{
    if (!aCamera) return;
    const float distance = Transform().Position().z - aCamera->Transform().Position().z;
    // From 5.37 to 17.97, a distance of 11.67 gives 0.5, and an end scale of 3 then gives 2. It
    // isn't clamped, so the line goes on outside the range.
    const float way = (distance - aBegin) / (aEnd - aBegin);
    const Vector3 scale = 1.0f + (Vector3(EndToFirstScaleX, EndToFirstScaleY, EndToFirstScaleZ) - 1.0f) * way;
    if (scale != Transform().LocalScale()) Transform().SetLocalScale(scale);
}
