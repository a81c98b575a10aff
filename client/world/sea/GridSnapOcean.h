#pragma once

#include "engine/assets/Kept.h"
#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

/// Gives the sea its grid, and keeps that before the camera. The sea's shader does the rest: it puts the grid's points
/// into their places by their texture coordinates and the global vector "_GridSnapData", and makes waves of them.
class GridSnapOcean : public Engine::Component
{
public:
    /// The component that was created last.
    static inline Engine::Ref<GridSnapOcean> instance;

    int32_t PatchSize = 200;  // units each way
    float VertDensity = 0.5f; // points per unit
    float OceanHeight = 0;
    bool apply = false, mGlobalWaveEnable = true; // for artists' notes: nothing goes by them
    /// Shows the sea from the grid's edge to the horizon. It gets the same grid, unless it has a mesh of its own.
    Engine::Ref<Engine::SceneObject> globalWaveGO;
    /// Shows the grid.
    Engine::Ref<Engine::SceneObject> displacementWaveGO;
    /// The grid, which is its own.
    Engine::Kept<Engine::Mesh> mDisplacementWaveMesh;
    /// The main camera, unless the scene says another one.
    Engine::Ref<Engine::Camera> CurrentCamera;
    /// How far the grid lies ahead of the camera, as a part of its size.
    float rate = 0.5f;

    /// Makes the grid anew, as these fields now say.
    void ResetData();
    void CreateDisplacmentWaveMesh();
    /// Makes a mesh whose points all lie at the origin. Behind the grid's own come four more, for a square of the same
    /// size as its second part. None if there are too few for a grid.
    Engine::Mesh *CreateDisplacementWaveAndStencilMesh(int32_t numVertsX, int32_t numVertsY) const;

    /// Tells shaders where the grid begins, how high it lies, and how large it is. It moves by whole cells, so that
    /// its points don't swim through the waves.
    void CalcGridParams() const;
    static float getGridSnapPos(float pos, float gridDensity);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Follow();
};
