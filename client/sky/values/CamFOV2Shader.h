#pragma once

#include "engine/render/Camera.h"

/// On a camera, tells the shaders of characters how wide it sees: their outlines stay as thin.
class CamFOV2Shader : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> selfCam;

    void OnCreate() override;
    void OnCull() override;
};
