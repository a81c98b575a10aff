#pragma once

#include "engine/scene/Transform.h"

namespace Quillmark::CameraTool
{
/// Lets its object, a camera as a rule, go after another one.
class CameraFollow : public Engine::Component
{
public:
    Engine::Ref<Engine::Transform> target;
    /// In each frame it goes so many times less than what is left of the way.
    float laziness = 10;
    bool lookAtTarget = true;
    /// Keeps the way that lies between them when it starts.
    bool takeOffsetFromInitialPos = true;
    /// From the target to where it goes.
    Engine::Vector3 generalOffset{};
    /// In the last frame in which it had a target.
    Engine::Vector3 whereCameraShouldBe{};

    /// It stays where it is from now on.
    void Clear() { target = nullptr; }

    void OnStart() override;
    void OnLateUpdate() override;
};
}
