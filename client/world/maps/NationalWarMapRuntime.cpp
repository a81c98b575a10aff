/*
 * Converts between field numbers and world positions, and builds and moves the flat tiles and
 * march lines of the map. Fields are created as a bare mesh and then passed to the function that
 * also moves them later. A march line gets only its mesh and texture places at first, and needs
 * ChangeMarchLinePos for the rest.
 */
#include "client/world/maps/NationalWarMapRuntime.h"

#include "client/world/maps/TileMesh.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Game::NationalWar
{
using Define = NationalWarMapDefine;
using Runtime = NationalWarMapRuntime;
using Util = NationalWarMapUtil;

static const auto runtime =
    Describe<Runtime>("Quillmark.Game.NationalWar.NationalWarMapRuntime")
        .Members<&Runtime::CreateNormalGrid, &Runtime::ChangeNormalGridPos, &Runtime::CreateWaterGrid,
                 &Runtime::ChangeWaterGridPos, &Runtime::CreateMarchLine, &Runtime::ChangeMarchLinePos>();
// GridToWorld and WorldToGrid are overloaded, so the casts say which function each address means.
static const auto util =
    Describe<Util>("Quillmark.Game.NationalWar.NationalWarMapUtil")
        .Members<static_cast<Vector3 (*)(int32_t, int32_t)>(&Util::GridToWorld),
                 static_cast<Vector3 (*)(const Vector2 &)>(&Util::GridToWorld),
                 static_cast<Vector2 (*)(float, float)>(&Util::WorldToGrid),
                 static_cast<Vector2 (*)(const Vector3 &)>(&Util::WorldToGrid), &Util::GetOrnamentInstanceId,
                 &Util::GetOrnamentGridIdx, &Util::GetOrnamentIdByInstanceId>();

Vector3 Util::GridToWorld(int32_t aPosX, int32_t aPosY) { return GridToWorld(Vector2(aPosX, aPosY)); }

Vector3 Util::GridToWorld(const Vector2 &aPos)
{
    // Cuts towards zero, so (1.9, -1.9) counts as field (1, -1).
    const Vector2 pos = glm::trunc(aPos);
    return {(pos.x + pos.y) * Define::GRID_HALF_WIDTH, (pos.y - pos.x) * Define::GRID_HALF_HEIGHT, 0};
}

Vector2 Util::WorldToGrid(float aX, float aY)
{
    const float x = aX / Define::GRID_HALF_WIDTH, y = aY / Define::GRID_HALF_HEIGHT;
    // Solves GridToWorld for the field: x is the sum of its numbers and y their difference. Adding
    // 0.5 before floor rounds to the nearest field, also below zero. The point (4.5, -0.75) gives
    // x = 3 and y = -1, hence field (2, 1).
    return {std::floor(0.5f + (x - y) * 0.5f), std::floor(0.5f + (x + y) * 0.5f)};
}

int32_t Util::GetOrnamentInstanceId(int32_t aOrnamentId, int32_t aGridIdx)
{
    // The ornament takes the upper 16 bits and the field the lower: 3 and 5 give 3 * 65536 + 5 =
    // 196613. A field index above 65535 would carry into the ornament's number. Ornament ids from
    // 0 to 32767 come back unchanged.
    return int32_t(uint32_t(aGridIdx) + (uint32_t(aOrnamentId) << 16));
}

SceneObject *Runtime::CreateNormalGrid(int32_t aGridPosX, int32_t aGridPosY, float aU, float aV, float aSizeU,
                                       float aSizeV, Material *aMatObj)
{
    SceneObject *tile = TileMesh::Make(Define::GRID_VERTICES, Define::GRID_TRIANGLES, aMatObj);
    ChangeNormalGridPos(*tile, aGridPosX, aGridPosY, aU, aV, aSizeU, aSizeV);
    return tile;
}

void Runtime::ChangeNormalGridPos(SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY, float aU, float aV,
                                  float aSizeU, float aSizeV)
{
    aObj.Transform().SetLocalPosition(Util::GridToWorld(aGridPosX, aGridPosY));
    const float u = aSizeU / 2, v = aSizeV / 2;
    TileMesh::SetUvs(aObj, std::array<Vector2, 4>{{{aU, aV + v}, {aU + u, aV}, {aU, aV - v}, {aU - u, aV}}});
}

SceneObject *Runtime::CreateWaterGrid(int32_t aGridPosX, int32_t aGridPosY, Material *aMatObj)
{
    SceneObject *tile = TileMesh::Make(Define::GRID_VERTICES, Define::GRID_TRIANGLES, aMatObj);
    // These are the same for every field, so moving a tile leaves them alone.
    TileMesh::SetUvs(*tile, Define::WaterGridUVs);
    ChangeWaterGridPos(*tile, aGridPosX, aGridPosY);
    return tile;
}

void Runtime::ChangeWaterGridPos(SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY)
{
    aObj.Transform().SetLocalPosition(Util::GridToWorld(aGridPosX, aGridPosY));
    std::array<Vector4, Define::GRID_VERTICES.size()> colors;
    // The field's numbers are in the colours, so they must be written again at each move, or the
    // shader would go on with the old field.
    for (size_t i = 0; i < colors.size(); ++i) colors[i] = {aGridPosX, aGridPosY, i, i};
    TileMesh::SetColors(aObj, colors);
}

SceneObject *Runtime::CreateMarchLine(Material *aMatObj)
{
    SceneObject *line = TileMesh::Make(Define::MARCHLINE_VERTICES, Define::GRID_TRIANGLES, aMatObj);
    // With these, v is 0 at the square's upper edge, which becomes the line's end, and 1 at its
    // start.
    TileMesh::SetUvs(*line, Define::WaterGridUVs);
    return line;
}

void Runtime::ChangeMarchLinePos(SceneObject &aObj, float aStartPosX, float aStartPosY, float aEndPosX, float aEndPosY,
                                 float aSpeed, int32_t aSortingOrder)
{
    const Vector3 start(aStartPosX, aStartPosY, 0), end(aEndPosX, aEndPosY, 0);
    const float length = glm::distance(start, end);
    // The square has sides of 1 around its own middle, so scaling y by the length, turning y
    // towards the end and moving it halfway makes it reach both points. From (0, 0) to (3, 4) it
    // is 5 long, around (1.5, 2).
    aObj.Transform().SetLocalScale({1, length, 1});
    aObj.Transform().SetRotation(TurnBetween({0, 1, 0}, end - start));
    aObj.Transform().SetPosition((start + end) * 0.5f);

    auto *renderer = aObj.Get<MeshRenderer>();
    if (!renderer) return;
    renderer->Order = aSortingOrder;
    if (!renderer->Material()) return;
    Material &material = *renderer->OwnMaterial(); // other lines have other lengths
    // Only the repeats change; an offset that the material already has is kept.
    const Vector4 *place = material.Vectors.Find("_MainTex_ST");
    material.Vectors["_MainTex_ST"] = {1, length, place ? place->z : 0, place ? place->w : 0};
    material.Floats["_Speed"] = aSpeed;
}
}
