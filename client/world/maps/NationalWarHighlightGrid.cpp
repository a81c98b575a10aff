/*
 * Turns its object into a diamond as large as a field, drawn with the border shader. All of it
 * happens once, at the start: material first, then mesh. Colours, size and strength are copied
 * into the material there, so a later change of the fields doesn't reach it from here.
 */
#include "client/world/maps/NationalWarHighlightGrid.h"

#include "client/assets/AssetMgr.h"
#include "client/world/maps/NationalWarMapRuntime.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game::NationalWar
{
using Grid = NationalWarHighlightGrid;
static const auto description = Describe<Grid, Component>("Quillmark.Game.NationalWar.NationalWarHighlightGrid")
                                    .Members<&Grid::fillColor, &Grid::strokeColor, &Grid::size, &Grid::strength>();

void NationalWarHighlightGrid::OnStart()
{
    auto *renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer->SetMaterial(nullptr);
    Material &material = *renderer->OwnMaterial();
    material.Shader = AssetMgr::GetAssetShader("Shaders/slg/BorderStroke.shader", nullptr);
    material.Colors["_FillColor"] = fillColor;
    material.Colors["_StrokeColor"] = strokeColor;
    material.Floats["_StrokeSize"] = size;
    material.Floats["_StrokePow"] = strength;

    using Define = NationalWarMapDefine;
    // One pair for each of GRID_VERTICES, in the same order. Each edge of the diamond falls on an
    // edge of the unit square: from top to right u stays 0, from right to bottom v stays 1.
    constexpr Vector2 UVS[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    std::vector<MeshVertex> vertices;
    for (size_t i = 0; i < std::size(UVS); ++i)
        vertices.push_back({.Position = Define::GRID_VERTICES[i], .Uv = UVS[i]});
    renderer->OwnMesh()->Set(std::move(vertices), {{Define::GRID_TRIANGLES.begin(), Define::GRID_TRIANGLES.end()}});
}
}
