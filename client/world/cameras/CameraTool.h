#pragma once

#include "client/core/SingletonMono.h"
#include "engine/cameras/CameraDirector.h"
#include "engine/cameras/OrbitCamera.h"
#include "engine/render/Camera.h"

#include <set>

class VirtualCameraHorizontalFov;

namespace Quillmark::ExTools
{
/// How scripts steer what the player sees of a scene: by the virtual camera that is shown, and by what cameras draw. It
/// stands on the main camera's object, beside its director. What it lacks for a wish, it tells once.
class CameraTool : public Framework::SingletonMono<CameraTool>
{
public:
    /// The one on its object, unless scripts choose another. Without any, it is `Camera::Main`.
    Engine::Ref<Engine::Camera> SceneCamera;

    /// How one view becomes another: the number of an `Engine::ECameraBlend`.
    void SetCameraBlendStyle(int32_t style);

    /// Chooses the camera that all functions below steer.
    void Refresh(Engine::VirtualCamera *vCam);

    // For a camera that goes round something.
    /// The side of the world that it sees, in degrees.
    void SetHeadBias(float bias);
    void SetHeadBiasDelta(float bias);
    /// Turns it further by that.
    void SetXAxis(float xAxis);
    /// Goes down by that, or up, until it is beyond 2 or 25. A free look camera stays on its orbits.
    void SetFollowOffsetY(float bias);

    /// The angle that the camera sees from side to side, in degrees, if it has a `VirtualCameraHorizontalFov`.
    float GetFov();
    void SetFov(float fov);
    float GetFarClipPlane();
    void SetFarClipPlane(float farplane);

    // Which layers a camera draws. A name that nobody has given to a layer stands for the last one.
    void CancelCullingMaskLayer(Engine::Camera *camera, const std::string &maskName);
    void OpenCullingMaskLayer(Engine::Camera *camera, const std::string &maskName);
    /// Has the camera draw the layer of that name, and no others.
    void SetCullingMaskLayer(Engine::Camera *camera, const std::string &maskName);

    // Of its scene's camera.
    void SetCameraPostProcessing(bool IsOpen);
    /// What that camera sees is drawn over all before it in the stack, and nowhere else any more.
    void AddOrvCameraStack(Engine::Camera *subCamera);
    void RemoveOrvCameraStack(Engine::Camera *subCamera);
    /// Puts a camera at a place in the stack. Beyond either end, it comes first or last.
    void InsertOrvCameraStack(int32_t index, Engine::Camera *subCamera);

    void OnCreate() override;

private:
    template <class T>
    T *Need(const Engine::Ref<T> &aPart);
    Engine::Camera *NeedCamera() { return Need(SceneCamera ? SceneCamera : Engine::Ref(Engine::Camera::Main())); }

    Engine::Ref<Engine::CameraDirector> _brain;
    Engine::Ref<Engine::VirtualCamera> _vCam;
    Engine::Ref<Engine::OrbitCamera> _orbital; // `_vCam`, if that is an orbit camera
    Engine::Ref<VirtualCameraHorizontalFov> _horFov;
    std::set<std::string_view> mMissed;
};
}
