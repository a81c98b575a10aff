/*
 * Lets scripts change single values of a scene's cameras. Refresh looks up the parts of a virtual
 * camera, and the functions for heading, height, angle and far plane write to what it found, so it
 * has to come before them. The culling functions get their camera as an argument, while post
 * processing and the stack use the scene's camera.
 */
#include "client/world/cameras/CameraTool.h"

#include "client/core/Log.h"
#include "client/world/cameras/VirtualCameraHorizontalFov.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::ExTools
{
using Tool = CameraTool;
static const auto description =
    Describe<Tool, Component>("Quillmark.ExTools.CameraTool")
        .Members<&Tool::SceneCamera, &Tool::SetCameraBlendStyle, &Tool::Refresh, &Tool::SetHeadBias,
                 &Tool::SetHeadBiasDelta, &Tool::SetXAxis, &Tool::SetFollowOffsetY, &Tool::GetFov, &Tool::SetFov,
                 &Tool::GetFarClipPlane, &Tool::SetFarClipPlane>()
        .Members<&Tool::CancelCullingMaskLayer, &Tool::OpenCullingMaskLayer, &Tool::SetCullingMaskLayer,
                 &Tool::SetCameraPostProcessing, &Tool::AddOrvCameraStack, &Tool::RemoveOrvCameraStack,
                 &Tool::InsertOrvCameraStack>()
        .Property<&Tool::Instance>();

namespace
{
/// A pinch between two fingers at one point gives no number: the camera would never come back from there.
void Write(float &aField, float aValue)
{
    if (std::isfinite(aValue)) aField = aValue;
}

// The remainder keeps the shift within 0 to 31: a layer number of -1 would become bit 31.
int32_t BitOf(const std::string &aLayer) { return int32_t(1u << (uint32_t(SceneObject::LayerOf(aLayer)) % 32)); }
}

void Tool::OnCreate()
{
    _brain = Owner().Get<CameraDirector>();
    SceneCamera = Owner().Get<Camera>();
}

// Gives the part, or null after a warning. The set holds one entry for each type, so a null camera
// argument and a lacking scene camera share one warning. It keeps views of the labels, which must
// therefore outlive it.
template <class T>
T *Tool::Need(const Ref<T> &aPart)
{
    const std::string_view type = ClassOf<T>().Label();
    if (!aPart && mMissed.insert(type).second)
        Framework::Log::Warn("CameraTool has no " + std::string(type) + " to work with");
    return aPart.Get();
}

void Tool::SetCameraBlendStyle(int32_t style)
{
    if (_brain) _brain->Blend = ECameraBlend(style);
}

void Tool::Refresh(VirtualCamera *vCam)
{
    _vCam = vCam;
    // Null for a virtual camera of another kind, which the orbit functions then pass over.
    _orbital = dynamic_cast<OrbitCamera *>(vCam);
    _horFov = vCam ? vCam->Owner().Get<VirtualCameraHorizontalFov>() : nullptr;
    // What the new camera lacks is worth telling again.
    mMissed.clear();
}

void Tool::SetHeadBias(float bias)
{
    if (OrbitCamera *camera = Need(_orbital)) Write(camera->HeadingBias, bias);
}

void Tool::SetHeadBiasDelta(float bias)
{
    if (OrbitCamera *camera = Need(_orbital)) Write(camera->HeadingBias, camera->HeadingBias + bias);
}

void Tool::SetXAxis(float xAxis)
{
    if (OrbitCamera *camera = Need(_orbital)) Write(camera->X, camera->X + xAxis);
}

void Tool::SetFollowOffsetY(float bias)
{
    constexpr float LOWEST = 2, HIGHEST = 25;
    OrbitCamera *camera = Need(_orbital);
    if (!camera) return;
    float &height = camera->Offset.y;
    // The limit is checked before the step, not after it: from 3, a bias of 5 leads to -2, and
    // from there only a negative bias moves it again.
    if (bias < 0 ? height <= HIGHEST : height >= LOWEST) Write(height, height - bias);
}

float Tool::GetFov()
{
    const auto *keeper = Need(_horFov);
    return keeper ? keeper->m_horizontalFOV : 0;
}

void Tool::SetFov(float fov)
{
    if (auto *keeper = Need(_horFov)) Write(keeper->m_horizontalFOV, fov);
}

float Tool::GetFarClipPlane()
{
    const VirtualCamera *camera = Need(_vCam);
    return camera ? camera->Far : 0;
}

void Tool::SetFarClipPlane(float farplane)
{
    if (VirtualCamera *camera = Need(_vCam)) Write(camera->Far, farplane);
}

void Tool::CancelCullingMaskLayer(Camera *camera, const std::string &maskName)
{
    if (Need(Ref(camera))) camera->Layers &= ~BitOf(maskName);
}

void Tool::OpenCullingMaskLayer(Camera *camera, const std::string &maskName)
{
    if (Need(Ref(camera))) camera->Layers |= BitOf(maskName);
}

void Tool::SetCullingMaskLayer(Camera *camera, const std::string &maskName)
{
    if (Need(Ref(camera))) camera->Layers = BitOf(maskName);
}

void Tool::SetCameraPostProcessing(bool IsOpen)
{
    if (Camera *camera = NeedCamera()) camera->PostProcessing = IsOpen;
}

// The index is clamped to the stack's size, so the camera comes last.
void Tool::AddOrvCameraStack(Camera *subCamera) { InsertOrvCameraStack(INT32_MAX, subCamera); }

void Tool::RemoveOrvCameraStack(Camera *subCamera)
{
    Camera *camera = NeedCamera();
    if (!camera) return;
    const auto found = std::ranges::find(camera->Stack, Ref(subCamera));
    if (found != camera->Stack.end()) camera->Stack.erase(found);
}

void Tool::InsertOrvCameraStack(int32_t index, Camera *subCamera)
{
    Camera *camera = NeedCamera();
    if (!camera || !Need(Ref(subCamera)) || subCamera == camera) return;
    // RemoveOrvCameraStack doesn't undo these two settings.
    subCamera->IsOverlay = true;
    subCamera->Background.a = 0;
    auto &stack = camera->Stack;
    std::erase_if(stack, [](const Ref<Camera> &aOne) { return !aOne; }); // ended cameras would count in the index
    // In a stack of two, -3 becomes 0 and 9 becomes 2. The size has to be read after the erasing,
    // or the place could lie beyond the end.
    stack.insert(stack.begin() + std::clamp(index, 0, int32_t(stack.size())), subCamera);
}
}
