/*
 * Joins FreeFlight to two camera components: Fly moves them in the physics step, and Look turns
 * them in the late update. The second can also follow a target, which then decides its position.
 */
#include "client/fight/FreeCameras.h"

#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"

using namespace Engine;

namespace FightDemo
{
using Follower = TODCameraController;

static const auto flying =
    Describe<CamController, Component>("FightDemo.CamController")
        .Members<&CamController::RotateSpeed, &CamController::horizontalSpeed, &CamController::verticalSpeed,
                 &CamController::camSpeed, &CamController::mPitchAng, &CamController::mYawAng>();
static const auto following =
    Describe<Follower, TODCameraLogic>("FightDemo.TODCameraController")
        .Members<&Follower::RotateSpeed, &Follower::horizontalSpeed, &Follower::verticalSpeed, &Follower::camSpeed,
                 &Follower::mPitchAng, &Follower::mYawAng, &Follower::FollowTarget, &Follower::mDeltaPos>();

void CamController::OnUpdate()
{
    if (Input::WentKeyDown(EKey::ESCAPE)) Application::Quit();
}

// Look locks the cursor while the button is held; once disabled, no later Look would free it.
void CamController::OnDisable() { Input::LockCursor(false); }

void TODCameraController::OnStart()
{
    Begin(Transform());
    // A target given later is followed at whatever mDeltaPos holds by then, zero by default.
    if (FollowTarget) mDeltaPos = Transform().Position() - FollowTarget->Position();
}

void TODCameraController::OnLateUpdate()
{
    Look(Transform());
    // Overrides what Fly has moved.
    if (FollowTarget) Transform().SetPosition(FollowTarget->Position() + mDeltaPos);
}

void TODCameraController::OnDisable() { Input::LockCursor(false); }
}
