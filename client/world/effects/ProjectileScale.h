#pragma once

#include "engine/render/Camera.h"

/// Makes what flies away from the camera larger or smaller than perspective does.
class ProjectileScaler : public Engine::Component
{
public:
    /// How large it is at the end of its way, along each axis; at the beginning it is 1.
    float EndToFirstScaleX = 1, EndToFirstScaleY = 1, EndToFirstScaleZ = 1;

protected:
    /// Scales by how far along the world's z axis it is from the camera, the way being between two such distances.
    void ScaleFrom(const Engine::Camera *aCamera, float aBegin, float aEnd);
};

/// Scales a projectile for the main camera.
class ProjectileScale : public ProjectileScaler
{
public:
    void OnStep() override { ScaleFrom(Engine::Camera::Main(), 5.37f, 17.97f); }
};

/// Scales a projectile for another camera, to try how it looks there.
class EditorProjectileScale : public ProjectileScaler
{
public:
    Engine::Ref<Engine::Camera> targetCamera;

    void OnUpdate() override { ScaleFrom(targetCamera.Get(), 10, 22); }
};
