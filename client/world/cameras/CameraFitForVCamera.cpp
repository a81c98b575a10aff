/*
 * Turns an angle of width into the vertical field of view that the camera gets, both when the
 * angle is set and in each late update.
 */
#include "client/world/cameras/CameraFitForVCamera.h"

#include "engine/core/Describe.h"

static const auto description =
    Engine::Describe<CameraFitForVCamera, HorizontalFit>("CameraFitForVCamera")
        .Property<&CameraFitForVCamera::horizontalFOV, &CameraFitForVCamera::SetHorizontalFOV>();

void CameraFitForVCamera::SetHorizontalFOV(float aDegrees)
{
    _horizontalFOV = Clamped(aDegrees);
    ChangeViewForPerspectiveCamera();
}

void CameraFitForVCamera::ChangeViewForPerspectiveCamera()
{
    // Noted in _cameraPrevFOV as well, so that Watch can tell what others change later.
    if (Engine::Camera *camera = AspectCamera()) camera->FieldOfView = _cameraPrevFOV = VerticalFor(_horizontalFOV);
}
