#pragma once

#include "client/sky/TODCameraLogic.h"

namespace FightDemo
{
/// A camera that goes round somebody, by a finger or a game pad's right stick.
class CameraController : public TODCameraLogic
{
public:
    /// What the camera goes round; without a target, the middle of the world.
    Engine::Ref<Engine::Transform> target;
    /// The camera's place from the target, as the camera sees it: to the right, up, and below 0 towards the camera.
    float distanceX = 0, distanceY = 1, distanceZ = -4;
    float minDistance = -2, maxDistance = -50;
    /// In degrees.
    float angleX = 30, angleY = 0, angleZ = 0;
    /// In degrees: for each pixel that a finger moves, each second with the mouse, and each second with a stick.
    float angleSpeed = 30, angleSpeedJoyStick = 300;
    float scrollSpeed = 10, moveSpeed = 1;
    /// Whether fingers leave the camera as it is.
    bool isStop = false;

    /// How far a stick is tilted, to the right and up.
    void InputRotation(float x, float y);
    void Finger();
    /// For scenes that call it in every frame: the right button turns it, the wheel brings it closer, and the middle
    /// button moves it.
    void Mouse();
    void UpdateCamera();

    void OnUpdate() override;
};
}
