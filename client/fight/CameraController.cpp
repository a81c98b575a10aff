/*
 * Places a camera on an orbit around a target. Input from a finger, the mouse or a stick merely
 * changes the angles and distances; UpdateCamera turns them into a position and a rotation.
 * OnUpdate reads the finger first, so its move shows in the same frame. The mouse and the stick
 * have to be fed in from outside.
 */
#include "client/fight/CameraController.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"

#include <algorithm>

using namespace Engine;

namespace FightDemo
{
static const auto description =
    Describe<CameraController, TODCameraLogic>("FightDemo.CameraController")
        .Members<&CameraController::target, &CameraController::distanceX, &CameraController::distanceY,
                 &CameraController::distanceZ, &CameraController::minDistance, &CameraController::maxDistance,
                 &CameraController::angleX, &CameraController::angleY, &CameraController::angleZ,
                 &CameraController::angleSpeed, &CameraController::angleSpeedJoyStick, &CameraController::scrollSpeed,
                 &CameraController::moveSpeed, &CameraController::isStop, &CameraController::InputRotation,
                 &CameraController::Finger, &CameraController::Mouse, &CameraController::UpdateCamera>();

void CameraController::InputRotation(float x, float y)
{
    angleY += angleSpeedJoyStick * x * Time::Delta();
    angleX -= angleSpeedJoyStick * y * Time::Delta();
}

void CameraController::Finger()
{
    // With two or more fingers the camera keeps its angle.
    if (Input::FingerCount() == 1) angleY += Input::Fingers()[0].Move.x * angleSpeed;
}

void CameraController::Mouse()
{
    const float x = Input::Axis("Mouse X"), y = Input::Axis("Mouse Y"), wheel = Input::Axis("Mouse ScrollWheel");
    const float time = std::min(Time::Delta(), 1.0f);
    if (Input::IsDown(1))
    {
        angleY += x * angleSpeed * Time::Delta();
        angleX -= y * angleSpeed * Time::Delta();
    }
    // Distances are negative, so minDistance is the upper bound: from -4, a step of +5 gives 1,
    // which is cut to -2. The step's time is capped at one second, so a long frame can't throw the
    // camera far.
    if (wheel != 0) distanceZ = std::max(std::min(distanceZ + wheel * scrollSpeed * time, minDistance), maxDistance);
    if (Input::IsDown(2))
    {
        distanceX -= x * moveSpeed * time;
        distanceY -= y * moveSpeed * time;
    }
}

void CameraController::UpdateCamera()
{
    const Quaternion turn = FromEuler({angleX, angleY, angleZ});
    const Vector3 middle = target ? target->Position() : Vector3(0);
    // The offset is turned along with the camera, so it counts in the camera's own axes and the
    // target keeps its place in the picture.
    Transform().SetPosition(middle + turn * Vector3(distanceX, distanceY, distanceZ));
    Transform().SetRotation(turn);
}

void CameraController::OnUpdate()
{
    if (!isStop) Finger();
    UpdateCamera();
}
}
