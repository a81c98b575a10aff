#pragma once

#include "engine/render/Camera.h"

/// Makes what flies away from the camera larger or smaller than perspective does.
class ProjectileScaler : public Engine::Component
{
public:
    /// How large it is at the end of its way, along each axis; at the beginning it is 1.
    float EndToFirstScaleX = 1, EndToFirstScaleY = 1, EndToFirstScaleZ = 1;

protected:
    /// By how far along the world's z axis it is from the camera, the way being between two such distances.
    void ScaleFrom(const Engine::Camera *aCamera, float aBegin, float aEnd);
};

/// For the main camera.
class ProjectileScale : public ProjectileScaler
{
public:
    void OnStep() override { ScaleFrom(Engine::Camera::Main(), 5.37f, 17.97f); }
};

/// To try how it looks to another one.
class EditorProjectileScale : public ProjectileScaler
{
public:
    Engine::Ref<Engine::Camera> targetCamera;

    void OnUpdate() override { ScaleFrom(targetCamera.Get(), 10, 22); }
};
