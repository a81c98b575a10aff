#include "engine/cameras/VirtualCamera.h"

#include "engine/cameras/ICameraExtension.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
static const auto description =
    Describe<VirtualCamera, Component>("Engine.VirtualCamera")
        .Members<&VirtualCamera::Priority, &VirtualCamera::Height, &VirtualCamera::FieldOfView, &VirtualCamera::Near,
                 &VirtualCamera::Far, &VirtualCamera::Follow, &VirtualCamera::Offset, &VirtualCamera::Lag,
                 &VirtualCamera::LookAt>();

namespace
{
std::vector<VirtualCamera *> active; // in the order in which they were switched on

/// Level with the horizon. Straight up and down, where that tells nothing, it keeps its heading.
Quaternion Facing(const Vector3 &aWay, const Quaternion &aBefore)
{
    const float length = glm::length(aWay), level = glm::length(Vector2(aWay.x, aWay.z));
    if (length < 1e-5f) return aBefore;
    const float heading = level > 1e-3f * length ? glm::degrees(std::atan2(aWay.x, aWay.z)) : ToEuler(aBefore).y;
    return FromEuler({-glm::degrees(std::atan2(aWay.y, level)), heading, 0});
}
}

VirtualCamera *VirtualCamera::Choice()
{
    VirtualCamera *choice = nullptr;
    for (VirtualCamera *camera : active)
        if (!choice || camera->Priority >= choice->Priority) choice = camera;
    return choice;
}

const CameraView &VirtualCamera::View()
{
    const int64_t before = std::exchange(mFrame, Time::Frame());
    if (before == mFrame) return mView;

    Engine::Transform &own = Transform();
    Vector3 position = own.Position();
    Quaternion rotation = own.Rotation();
    const auto tell = [&](ECameraStage aStage)
    { Owner().Tell<&ICameraExtension::OnCameraStage>(*this, aStage, position, rotation); };

    const Engine::Transform *followed = Follow.Get();
    const std::optional<float> heading = Heading();
    if (followed)
    {
        Trail(followed->Position(), before + 1 != mFrame);
        own.SetPosition(position = mPoint + Reach());
        if (heading) rotation = FromEuler({0, *heading, 0});
    }
    tell(ECameraStage::PLACE);

    const Engine::Transform *faced = LookAt ? LookAt.Get() : heading ? followed : nullptr;
    if (faced)
    {
        // What it follows, it sees where it takes that to be: its picture would sway otherwise.
        rotation = Facing((faced == followed ? mPoint : faced->Position()) - position, rotation);
        own.SetRotation(rotation);
    }
    tell(ECameraStage::AIM);

    if (std::isfinite(glm::dot(position, position) + glm::length(rotation))) mView = {position, rotation, *this};
    else CatchUp(); // what it follows is at no real place: the camera stays
    return mView;
}

void VirtualCamera::Trail(const Vector3 &aGoal, bool aAtOnce)
{
    const float seconds = Time::Delta();
    if (aAtOnce || !(Lag > 0)) mPoint = aGoal;
    else if (seconds > 0)
    {
        // Exact for what moved evenly since the last frame, so that uneven frames don't show.
        const float gone = -std::expm1(-seconds / Lag);
        mPoint = aGoal + (mPoint - mGoal) * (1 - gone) - (aGoal - mGoal) * (gone * Lag / seconds);
    }
    mGoal = aGoal;
}

void VirtualCamera::OnEnable() { active.push_back(this); }

void VirtualCamera::OnDisable() { std::erase(active, this); }
}
