#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

/// What lies on the sky, around all the world: clouds, stars. It has no object in the scene.
class SkyMesh
{
public:
    SkyMesh() = default;
    ~SkyMesh() { DestroyNow(mObject); }
    SkyMesh(const SkyMesh &) = delete;

    /// Draws the mesh in this frame, for all cameras that see the layer "Sky"; the first layer, where the game has none
    /// of that name.
    void Show(Engine::Mesh *aMesh, Engine::Material *aMaterial);

private:
    Engine::Ref<Engine::SceneObject> mObject;
};
