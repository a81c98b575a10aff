// What artists note on the parts of a dungeon's rooms.
#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillmark::Dungeon
{
/// Which baked light falls on a mesh.
class LightmapParam : public Engine::Component
{
public:
    /// The lightmap's place in the scene's list, and where on it the mesh lies.
    int32_t LightmapIndex = 0;
    Engine::Vector4 LightmapScaleOffset{1, 1, 0, 0};
    /// Such things never move. Nothing needs to know that here.
    bool Static = true;
    /// The one on its object, if the template names none.
    Engine::Ref<Engine::MeshRenderer> MR;

    void OnStart() override;
};

/// What shows a thing that covers at least that part of the screen's height.
struct LodLevel
{
    float Height = 0;
    std::vector<Engine::Ref<Engine::Drawable>> Renderers;
};

class LodParam : public Engine::Component
{
public:
    bool Apply = false;
    std::vector<std::shared_ptr<LodLevel>> LodParams;
};

class RoomConfig : public Engine::Component
{
public:
    /// Its object's name, if that is a number.
    int32_t MyIndex = 0;
    std::vector<int32_t> Affects;

    void OnCreate() override;
};
}
