// Cameras to look around with in a scene that is being tried out.
#pragma once

#include "client/fight/FreeFlight.h"
#include "client/sky/TODCameraLogic.h"

namespace FightDemo
{
/// Flies. Escape ends the game.
class CamController : public Engine::Component, public FreeFlight
{
public:
    void OnStart() override { Begin(Transform()); }
    void OnStep() override { Fly(Transform()); }
    void OnUpdate() override;
    void OnLateUpdate() override { Look(Transform()); }
    void OnDisable() override;
};

/// Flies, or goes along with somebody and only looks around.
class TODCameraController : public TODCameraLogic, public FreeFlight
{
public:
    TODCameraController() { useHighQuality = true; }

    Engine::Ref<Engine::Transform> FollowTarget;
    /// The way from the target to the camera, as it was at first.
    Engine::Vector3 mDeltaPos{};

    void OnStart() override;
    void OnStep() override { Fly(Transform()); }
    void OnLateUpdate() override;
    void OnDisable() override;
};
}
