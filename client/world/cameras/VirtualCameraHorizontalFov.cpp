/*
 * Fits the virtual camera on its own object, and uses a real camera for the screen's shape.
 * OnEnable has to find the virtual camera first, or the fit does nothing.
 */
#include "client/world/cameras/VirtualCameraHorizontalFov.h"

#include "client/world/cameras/CameraTool.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using Quillmark::ExTools::CameraTool;

static const auto description =
    Engine::Describe<VirtualCameraHorizontalFov, HorizontalFit>("VirtualCameraHorizontalFov")
        .Members<&VirtualCameraHorizontalFov::m_horizontalFOV>();

void VirtualCameraHorizontalFov::OnEnable()
{
    m_vcam = Owner().Get<Engine::VirtualCamera>();
    if (const CameraTool *tool = CameraTool::Existing()) _aspectCamera = tool->SceneCamera;
}

void VirtualCameraHorizontalFov::ChangeViewForPerspectiveCamera()
{
    const Engine::Camera *camera = AspectCamera();
    if (!camera || !m_vcam) return;
    m_vcam->FieldOfView = VerticalFor(m_horizontalFOV);
    // Watch compares the real camera with this later, so its own value is noted, not the one just
    // written.
    _cameraPrevFOV = camera->FieldOfView;
}
