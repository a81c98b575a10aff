#pragma once

#include "engine/scene/Transform.h"

/// Is always where another object is.
class FollowTarget : public Engine::Component
{
public:
    Engine::Ref<Engine::Transform> target;

    void OnUpdate() override;
};
