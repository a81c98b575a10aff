#pragma once

#include "client/world/cameras/HorizontalFit.h"

/// Lets the main camera see the same width of the world on screens of every shape, wherever this is itself.
class CameraFitForVCamera : public HorizontalFit
{
public:
    /// From 1 to 179 degrees.
    float horizontalFOV() const { return _horizontalFOV; }
    void SetHorizontalFOV(float aDegrees);

    void ChangeViewForPerspectiveCamera() override;

    void OnStart() override { ChangeViewForPerspectiveCamera(); }
    void OnLateUpdate() override { Watch(); }

private:
    float _horizontalFOV = 17.11f;
};
