#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Transform.h"

/// Keeps a camera at a part of the straight way between two places, to find good ones.
class CameraMovePreview : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> RenderCamera;
    Engine::Ref<Engine::Transform> StartTrans, EndTrans;
    /// From 0 to 1.
    float MoveProgress = 0;

    void OnUpdate() override;
};
