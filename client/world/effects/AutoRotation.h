#pragma once

#include "engine/scene/Transform.h"

/// Turns its object on and on, whatever it hangs on.
class AutoRotation : public Engine::Component
{
public:
    /// In degrees each second, times what each axis has.
    float speed = 0;
    Engine::Vector3 rotVec{1};

    void OnCreate() override;
    void OnUpdate() override;

private:
    glm::dvec3 mAngles{};  // in the world; the hands of a clock take steps too small for a float
    uint32_t mVersion = 0; // of the transform, as it was left
};
