#pragma once

#include "engine/core/Maths.h"

#include <array>

namespace Engine
{
class Material;
class SceneObject;
}

/// The map of adventures: a grid of diamonds that look like slabs seen from the side. They lie in the plane of x and y.
namespace Quillmark::Game::Adventure
{
/// What a field measures, in units of the world.
struct AdventureDefine
{
    static constexpr float GRID_WIDTH = 3, GRID_WIDTH_HALF = GRID_WIDTH / 2;
    /// A field's height, with the slab's side that is seen below the surface.
    static constexpr float GRID_HEIGHT = 1.8f, GRID_HEIGHT_HALF = GRID_HEIGHT / 2;
    static constexpr float GRID_THICKNESS = 0.3f, GRID_HEIGHT_WITHTHICK_HALF = GRID_THICKNESS / 2;
    static constexpr float GRID_SURFACE_WIDTH = GRID_WIDTH, GRID_SURFACE_WIDTH_HALF = GRID_SURFACE_WIDTH / 2;
    static constexpr float GRID_SURFACE_HEIGHT = 1.5f, GRID_SURFACE_HEIGHT_HALF = GRID_SURFACE_HEIGHT / 2;
    static constexpr float GRID_UV_THICKNESS_HALF = GRID_HEIGHT_WITHTHICK_HALF / GRID_HEIGHT;

    /// A field's corners, from the top clockwise.
    static constexpr std::array<Engine::Vector3, 6> GRID_VERTICES{{
        {0, GRID_HEIGHT_HALF, 0},
        {GRID_WIDTH_HALF, GRID_HEIGHT_WITHTHICK_HALF, 0},
        {GRID_WIDTH_HALF, -GRID_HEIGHT_WITHTHICK_HALF, 0},
        {0, -GRID_HEIGHT_HALF, 0},
        {-GRID_WIDTH_HALF, -GRID_HEIGHT_WITHTHICK_HALF, 0},
        {-GRID_WIDTH_HALF, GRID_HEIGHT_WITHTHICK_HALF, 0},
    }};
    static constexpr std::array<uint32_t, 12> GRID_TRIANGLES{0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5};
    /// The places in the texture for a field that shows all of it.
    static constexpr std::array<Engine::Vector2, 6> GRID_UVs{{
        {0.5f, 1},
        {1, 0.5f + GRID_UV_THICKNESS_HALF},
        {1, 0.5f - GRID_UV_THICKNESS_HALF},
        {0.5f, 0},
        {0, 0.5f - GRID_UV_THICKNESS_HALF},
        {0, 0.5f + GRID_UV_THICKNESS_HALF},
    }};
};

struct AdventureUtils
{
    /// The middle of a field.
    static Engine::Vector3 GridToWorld(int32_t aPosX, int32_t aPosY);
};

/// Makes fields, and makes others of them: a map keeps as many as it shows, and moves those that have left the view to
/// where new ones come into it.
struct AdventureMapRuntime
{
    /// The terrain's picture has its middle at `aU` and `aV` of the material's texture. There it is `aSizeX` wide and
    /// `aSizeY` high, and the slab's sides `aSizeZ`.
    static Engine::SceneObject *CreateNormalGrid(int32_t aGridPosX, int32_t aGridPosY, float aU, float aV, float aSizeX,
                                                 float aSizeY, float aSizeZ, Engine::Material *aMatObj);
    static void ChangeNormalGridPos(Engine::SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY, float aU, float aV,
                                    float aSizeX, float aSizeY, float aSizeZ);
};
}
