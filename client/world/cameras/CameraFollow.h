#pragma once

#include "engine/scene/Transform.h"

namespace Quillmark::CameraTool
{
/// Lets its object, a camera as a rule, go after another one.
class CameraFollow : public Engine::Component
{
public:
    Engine::Ref<Engine::Transform> target;
    /// In each frame, the camera goes 1 / laziness of the way that is left.
    float laziness = 10;
    bool lookAtTarget = true;
    /// Keeps the way that lies between them when it starts.
    bool takeOffsetFromInitialPos = true;
    /// The way from the target to the camera's place.
    Engine::Vector3 generalOffset{};
    /// The place where the camera was to be when it last had a target.
    Engine::Vector3 whereCameraShouldBe{};

    /// Leaves the camera where it is from now on.
    void Clear() { target = nullptr; }

    void OnStart() override;
    void OnLateUpdate() override;
};
}
