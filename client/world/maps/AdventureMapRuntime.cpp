/*
 * Lays out the slab-shaped fields of a diamond grid and picks the part of a texture that each
 * shows. A new field gets its mesh first and then goes through the same step that later moves it.
 * Position and texture are therefore set in one place for both cases.
 */
#include "client/world/maps/AdventureMapRuntime.h"

#include "client/world/maps/TileMesh.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Game::Adventure
{
static const auto runtime =
    Describe<AdventureMapRuntime>("Quillmark.Game.Adventure.AdventureMapRuntime")
        .Members<&AdventureMapRuntime::CreateNormalGrid, &AdventureMapRuntime::ChangeNormalGridPos>();

Vector3 AdventureUtils::GridToWorld(int32_t aPosX, int32_t aPosY)
{
    using Define = AdventureDefine;
    // The surface's middle is 0.15 above that of the mesh, so the object is lowered by this much
    // to centre the surface on the grid point. Field (2, 1) gets x = 1.5 * 3 = 4.5 and y = 0.75 *
    // -1 - 0.15 = -0.9.
    return {Define::GRID_SURFACE_WIDTH_HALF * (float(aPosX) + float(aPosY)),
            Define::GRID_SURFACE_HEIGHT_HALF * (float(aPosY) - float(aPosX)) - Define::GRID_HEIGHT_WITHTHICK_HALF, 0};
}

SceneObject *AdventureMapRuntime::CreateNormalGrid(int32_t aGridPosX, int32_t aGridPosY, float aU, float aV,
                                                   float aSizeX, float aSizeY, float aSizeZ, Material *aMatObj)
{
    SceneObject *tile = TileMesh::Make(AdventureDefine::GRID_VERTICES, AdventureDefine::GRID_TRIANGLES, aMatObj);
    ChangeNormalGridPos(*tile, aGridPosX, aGridPosY, aU, aV, aSizeX, aSizeY, aSizeZ);
    return tile;
}

void AdventureMapRuntime::ChangeNormalGridPos(SceneObject &aObj, int32_t aGridPosX, int32_t aGridPosY, float aU,
                                              float aV, float aSizeX, float aSizeY, float aSizeZ)
{
    aObj.Transform().SetLocalPosition(AdventureUtils::GridToWorld(aGridPosX, aGridPosY));
    const float x = aSizeX / 2, y = aSizeY / 2, z = aSizeZ / 2;
    // The order must be that of GRID_VERTICES: top, both right corners, bottom, both left corners.
    TileMesh::SetUvs(
        aObj,
        std::array<Vector2, 6>{
            {{aU, aV + y}, {aU + x, aV + z}, {aU + x, aV - z}, {aU, aV - y}, {aU - x, aV - z}, {aU - x, aV + z}}});
}
}
