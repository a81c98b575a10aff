#pragma once

#include "client/world/cameras/HorizontalFit.h"
#include "engine/cameras/ICameraExtension.h"
#include "engine/cameras/VirtualCamera.h"

/// Lets the virtual camera on its object see the same width of the world on screens of every shape.
class VirtualCameraHorizontalFov : public HorizontalFit, public Engine::ICameraExtension
{
public:
    /// In degrees.
    float m_horizontalFOV = 17.11f;

    void ChangeViewForPerspectiveCamera() override;

    void OnEnable() override;
    void OnStart() override { ChangeViewForPerspectiveCamera(); }
    void OnCameraStage(Engine::VirtualCamera &, Engine::ECameraStage, Engine::Vector3 &, Engine::Quaternion &) override
    {
        Watch();
    }

private:
    Engine::Ref<Engine::VirtualCamera> m_vcam;
};
