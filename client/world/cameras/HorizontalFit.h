#pragma once

#include "engine/render/Camera.h"

/// The base of those that let a camera see the same width of the world on screens of every shape. They give it
/// perspective.
class HorizontalFit : public Engine::Component
{
public:
    /// The screen's width by its height.
    float screenAspect();

    /// Makes a camera see that width now.
    virtual void ChangeViewForPerspectiveCamera() = 0;

    /// From 1 to 179 degrees: a note of what others have made of the camera between two fits. The fit doesn't go by it.
    float verticalFOV() const { return _verticalFOV; }
    void SetVerticalFOV(float aDegrees);

    /// The angle in which one sees so many times as much.
    static float AngleConversionByRatio(float degreeAngle, float ratio);

protected:
    /// Whose picture counts; the main camera unless somebody has chosen another one.
    Engine::Camera *AspectCamera();
    /// What has to be seen from bottom to top.
    float VerticalFor(float aHorizontalFOV);
    /// Fits the camera again, whatever others have done to it.
    void Watch();
    static float Clamped(float aDegrees) { return std::min(std::max(1.0f, aDegrees), 179.0f); }

    Engine::Ref<Engine::Camera> _aspectCamera;
    float _cameraPrevFOV = 0; // the field of view that the last fit has set

private:
    float _verticalFOV = 0;
};
