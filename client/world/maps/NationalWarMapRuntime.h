#pragma once

#include "engine/core/Maths.h"

#include <array>

namespace Engine
{
class Material;
class SceneObject;
}

/// The map of wars between nations: a grid of flat diamonds in the plane of x and y.
namespace Quillmark::Game::NationalWar
{
/// What a field measures, in units of the world.
struct NationalWarMapDefine
{
    static constexpr float GRID_WIDTH = 3, GRID_HALF_WIDTH = GRID_WIDTH / 2;
    static constexpr float GRID_HEIGHT = 1.5f, GRID_HALF_HEIGHT = GRID_HEIGHT / 2;

    /// A field's corners, from the top clockwise.
    static constexpr std::array<Engine::Vector3, 4> GRID_VERTICES{
        {{0, GRID_HALF_HEIGHT, 0}, {GRID_HALF_WIDTH, 0, 0}, {0, -GRID_HALF_HEIGHT, 0}, {-GRID_HALF_WIDTH, 0, 0}}};
    static constexpr std::array<uint32_t, 6> GRID_TRIANGLES{2, 3, 1, 1, 3, 0};
    static constexpr std::array<Engine::Vector2, 4> WaterGridUVs{{{1, 0}, {1, 1}, {0, 1}, {0, 0}}};
    /// A square, from its upper right corner clockwise.
    static constexpr std::array<Engine::Vector3, 4> MARCHLINE_VERTICES{
        {{0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}, {-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}}};
};

struct NationalWarMapUtil
{
    /// The middle of a field.
    static Engine::Vector3 GridToWorld(int32_t aPosX, int32_t aPosY);
    /// Fractions are left out.
    static Engine::Vector3 GridToWorld(const Engine::Vector2 &aPos);
    /// The field that a point lies on; on an edge, the one with the larger numbers.
    static Engine::Vector2 WorldToGrid(float aX, float aY);
    static Engine::Vector2 WorldToGrid(const Engine::Vector3 &aPos) { return WorldToGrid(aPos.x, aPos.y); }

    // One number for an ornament and the field, from 0 to 65535, that it stands on.
    static int32_t GetOrnamentInstanceId(int32_t aOrnamentId, int32_t aGridIdx);
    static int32_t GetOrnamentGridIdx(int32_t aOrnamentInstanceId) { return aOrnamentInstanceId & 0xffff; }
    static int32_t GetOrnamentIdByInstanceId(int32_t aOrnamentInstanceId) { return aOrnamentInstanceId >> 16; }
};

/// Makes fields and lines, and makes others of them: a map keeps as many as it shows, and moves those that have left
/// the view to where new ones come into it.
struct NationalWarMapRuntime
{
    using SceneObject = Engine::SceneObject;

    /// The terrain's picture has its middle at `aU` and `aV` of the material's texture, and is that large there.
    static SceneObject *CreateNormalGrid(int32_t aGridPosX, int32_t aGridPosY, float aU, float aV, float aSizeU,
                                         float aSizeV, Engine::Material *aMatObj);
    static void ChangeNormalGridPos(SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY, float aU, float aV,
                                    float aSizeU, float aSizeV);

    /// Shows a whole texture. A shader reads the field's numbers in `color.xy`, and the corner's, from 0 at the top
    /// clockwise, in `color.z`.
    static SceneObject *CreateWaterGrid(int32_t aGridPosX, int32_t aGridPosY, Engine::Material *aMatObj);
    static void ChangeWaterGridPos(SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY);

    /// The way of a fleet or an army. It isn't seen before it is given a place.
    static SceneObject *CreateMarchLine(Engine::Material *aMatObj);
    /// Lays a line from a point of the world to another. The texture repeats with each unit; the material gets the
    /// speed as "_Speed". Lines of a higher order lie over others.
    static void ChangeMarchLinePos(SceneObject &aObj, float aStartPosX, float aStartPosY, float aEndPosX,
                                   float aEndPosY, float aSpeed, int32_t aSortingOrder);
};
}
