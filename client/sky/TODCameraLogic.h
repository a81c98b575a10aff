#pragma once

#include "client/sky/SkyBody.h"
#include "client/sky/values/CamFOV2Shader.h"

/// The base of cameras that know the sky's sun.
class TODCameraLogic : public CamFOV2Shader
{
public:
    Engine::Ref<uNimbSun> sun;
    /// Whether this camera is worth the finest picture, for whoever asks.
    bool useHighQuality = false;

    Engine::Camera *SelfCamera() const { return selfCam.Get(); }

    void OnCreate() override;
};
