/*
 * Holds what the horizontal fits share: it turns a width angle into a vertical one by the screen's
 * shape, and repeats the fit that a derived class defines.
 */
#include "client/world/cameras/HorizontalFit.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<HorizontalFit, Component>("HorizontalFit")
        .Members<&HorizontalFit::ChangeViewForPerspectiveCamera, &HorizontalFit::AngleConversionByRatio>()
        .Derived<&HorizontalFit::screenAspect>()
        .Derived<&HorizontalFit::verticalFOV, &HorizontalFit::SetVerticalFOV>();

Camera *HorizontalFit::AspectCamera()
{
    if (!_aspectCamera) _aspectCamera = Camera::Main();
    return _aspectCamera.Get();
}

float HorizontalFit::screenAspect()
{
    const Camera *camera = AspectCamera();
    return camera ? camera->Shape() : 1;
}

void HorizontalFit::SetVerticalFOV(float aDegrees)
{
    _verticalFOV = Clamped(aDegrees);
    ChangeViewForPerspectiveCamera();
}

float HorizontalFit::AngleConversionByRatio(float degreeAngle, float ratio)
{
    // Angles don't grow evenly with width, but their half tangents do. For 90 degrees at 9/16, tan
    // 45 is 1, times 0.5625, which gives about 58.7 degrees.
    return glm::degrees(2 * std::atan(std::tan(glm::radians(degreeAngle) / 2) * ratio));
}

float HorizontalFit::VerticalFor(float aHorizontalFOV)
{
    return AngleConversionByRatio(Clamped(aHorizontalFOV), 1 / screenAspect());
}

void HorizontalFit::Watch()
{
    const Camera *camera = AspectCamera();
    if (!camera) return;
    // This has to come before the fit, which replaces _cameraPrevFOV.
    if (const float seen = camera->FieldOfView; seen != _cameraPrevFOV)
        _verticalFOV = Clamped(_cameraPrevFOV == _verticalFOV ? seen : AngleConversionByRatio(seen, screenAspect()));
    ChangeViewForPerspectiveCamera();
}
