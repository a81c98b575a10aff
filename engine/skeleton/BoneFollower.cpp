/*
 * Puts an object where a named bone of the nearest skeleton figure above it stands. Enabled
 * followers share one list, which `FollowAll` goes through; each also follows once as it is
 * enabled. `Follow` takes the bone's place from the figure's space to that of the direct parent,
 * then splits it into position, angle and scale.
 */
#include "engine/skeleton/BoneFollower.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/WarnOnce.h"
#include "engine/skeleton/SkeletonFigure.h"

namespace Engine
{
static const auto description = Describe<BoneFollower, Component>("Engine.BoneFollower").Members<&BoneFollower::Bone>();

static std::vector<BoneFollower *> active;

void BoneFollower::OnEnable()
{
    active.push_back(this);
    Follow();
}

void BoneFollower::OnDisable() { std::erase(active, this); }

void BoneFollower::FollowAll()
{
    for (const BoneFollower *follower : active) follower->Follow();
}

static BonePlace PlaceOf(const Transform &aTransform)
{
    const Quaternion &rotation = aTransform.LocalRotation();
    const Vector3 &scale = aTransform.LocalScale();
    // Only x and y of each axis count; a tilt out of the plane just shortens them.
    return {Vector2(rotation * Vector3(scale.x, 0, 0)), Vector2(rotation * Vector3(0, scale.y, 0)),
            Vector2(aTransform.LocalPosition())};
}

void BoneFollower::Follow() const
{
    // From the figure's space to that of the object right above.
    BonePlace above;
    const SkeletonFigure *figure = nullptr;
    for (const Engine::Transform *step = Transform().Parent(); step; step = step->Parent())
    {
        figure = SkeletonFigure::On(step->Owner());
        if (figure) break;
        // The walk goes upwards, so each outer place is put on the left.
        above = PlaceOf(*step) * above;
    }
    const SkeletonPose *pose = figure ? figure->Pose() : nullptr;
    const int32_t bone = pose ? pose->Rig().FindBone(Bone) : -1;
    if (bone < 0)
    {
        if (pose && !Bone.empty()) WarnOnce(Owner(), "the skeleton above has no bone \"" + Bone + '"');
        return;
    }
    BonePlace place = pose->PlaceOf(bone);
    place.Origin *= figure->Unit();
    place = above.Inverse() * place;

    const float width = glm::length(place.X), height = glm::length(place.Y),
                area = place.X.x * place.Y.y - place.X.y * place.Y.x;
    // Where X has no length, Y alone must tell the angle.
    const float angle = width > 0 ? std::atan2(place.X.y, place.X.x) : std::atan2(-place.Y.x, place.Y.y);
    Engine::Transform &own = Transform();
    // A negative area means mirrored, which the height takes on: X (1, 0) and Y (0, -2) give area
    // -2, angle 0 and scale (1, -2). The object keeps its own z.
    const Vector3 position(place.Origin, own.LocalPosition().z), scale(width, area < 0 ? -height : height, 1);
    const Quaternion rotation(std::cos(angle / 2), 0, 0, std::sin(angle / 2));
    if (own.LocalPosition() != position) own.SetLocalPosition(position); // what stays costs nothing
    if (own.LocalRotation() != rotation) own.SetLocalRotation(rotation);
    if (own.LocalScale() != scale) own.SetLocalScale(scale);
}
}
