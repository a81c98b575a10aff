#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
class Camera;
}

/// Small work on scene objects.
class EngineTools
{
public:
    using Transform = Engine::Transform;
    using Vector3 = Engine::Vector3;

    /// Puts it below the parent, at its origin, unturned and unscaled.
    static void SetParent(Transform &aTransform, Transform *aParent);
    /// The same, and it lies over all of the parent's rect then.
    static void SetFullScreenParent(Transform &aTransform, Transform *aParent);
    /// The same, but in the middle of that, as large as it is.
    static void SetCenterParent(Transform &aTransform, Transform *aParent);

    /// Sets the layer of an object and of all below it.
    static void SetLayer(int32_t aLayer, const Transform &aTransform);
    /// The names from just below the root down to the object, "Mast/Sail"; from the top if the root isn't above it.
    static std::string GetTransformPath(const Transform *aRoot, const Transform *aCurrent);
    static void DestoryObject(Engine::SceneObject *aTarget) { Engine::Destroy(aTarget); }

    /// What one camera sees at a point of the world, another sees there. Far off where that is behind it.
    static Vector3 ScreenToScreenPosition(const Vector3 &aPosition, const Engine::Camera &aSource2DCamera,
                                          const Engine::Camera &aTarget2DCamera)
    {
        return ConvertCameraPosition(aPosition, aSource2DCamera, aTarget2DCamera, 1);
    }
    /// The same for a target whose screen is that many times larger.
    static Vector3 ConvertCameraPosition(const Vector3 &aPosition, const Engine::Camera &aSourceCamera,
                                         const Engine::Camera &aTargetCamera, float aRate);
    /// In the parent's rect, where a point of the world is seen. Mirrored if that is behind the camera, so that it
    /// never comes near.
    static Vector3 WorldToUIPosition(const Engine::RectTransform &aParent, const Vector3 &aPosition,
                                     const Engine::Camera &aThreeDCamera, const Engine::Camera *aUiCamera);
};
