/*
 * Builds a flat grid mesh for the sea once, then moves it with the camera by way of a global
 * shader vector instead of new vertices. Creation builds the mesh and hands it to the surface
 * objects; after that, a callback in the followers' phase of each frame publishes the grid's
 * corner and puts those objects at the camera. A change of PatchSize or VertDensity needs
 * ResetData, since the vector takes the new values at once but the mesh does not.
 */
#include "client/world/sea/GridSnapOcean.h"

#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Frame.h"

#include <cmath>

using namespace Engine;

static const auto description =
    Describe<GridSnapOcean, Component>("GridSnapOcean")
        .Members<&GridSnapOcean::instance, &GridSnapOcean::PatchSize, &GridSnapOcean::VertDensity,
                 &GridSnapOcean::OceanHeight, &GridSnapOcean::apply, &GridSnapOcean::mGlobalWaveEnable,
                 &GridSnapOcean::globalWaveGO, &GridSnapOcean::displacementWaveGO,
                 &GridSnapOcean::mDisplacementWaveMesh, &GridSnapOcean::CurrentCamera, &GridSnapOcean::rate,
                 &GridSnapOcean::ResetData>();

void GridSnapOcean::OnCreate()
{
    if (instance && instance != this)
        Console::Warn("Unexpected: FFTOcean.instance already set (to: " + instance->Name() +
                      "). Still overriding with: " + Name() + ".");
    instance = this;
    ResetData();
}

void GridSnapOcean::OnEnable() { Frame::On(EPhase::FOLLOWERS, Bind(this, &GridSnapOcean::Follow)); }
void GridSnapOcean::OnDisable() { Frame::Off(EPhase::FOLLOWERS, Bind(this, &GridSnapOcean::Follow)); }

void GridSnapOcean::ResetData()
{
    // Holds the old grid while the new one is made: the comparison below needs it to tell a
    // renderer that shows the old grid from one with a mesh of its own.
    const Kept<Mesh> before = mDisplacementWaveMesh;
    CreateDisplacmentWaveMesh();
    const auto show = [&](const Ref<SceneObject> &aObject, bool aAlways)
    {
        auto *renderer = aObject ? aObject->Get<MeshRenderer>() : nullptr;
        if (renderer && (aAlways || !renderer->Mesh() || renderer->Mesh() == before.Get()))
            renderer->SetMesh(mDisplacementWaveMesh.Get());
    };
    show(displacementWaveGO, true);
    show(globalWaveGO, false);
}

void GridSnapOcean::CreateDisplacmentWaveMesh()
{
    mDisplacementWaveMesh = nullptr;
    // The defaults give 0.5 * 200 + 1 = 101 points a side, so 10205 with the four corners. The
    // count stays a float until it has been checked, so that a huge value can't overflow the
    // conversion to an integer. The largest side that passes is 255.
    const float count = std::trunc(VertDensity * float(PatchSize)) + 1;
    if (count * count + 4 >= 65536)
        return Console::Error("Displacement mesh verts count over 65535! Please reduce PatchSize or VertDensity!");
    const int32_t side = count >= 2 ? int32_t(count) : 0;
    if (Mesh *grid = CreateDisplacementWaveAndStencilMesh(side, side)) mDisplacementWaveMesh = Keep(grid);
}

Mesh *GridSnapOcean::CreateDisplacementWaveAndStencilMesh(int32_t numVertsX, int32_t numVertsY) const
{
    if (numVertsX < 2 || numVertsY < 2)
    {
        Console::Error(ToText() + " has no grid: PatchSize times VertDensity is below 1");
        return nullptr;
    }
    const auto columns = uint32_t(numVertsX), rows = uint32_t(numVertsY);
    const float width = 1 / float(columns - 1), height = 1 / float(rows - 1);
    std::vector<MeshVertex> vertices;
    vertices.reserve(columns * rows + 4);
    for (uint32_t row = 0; row < rows; ++row)
        for (uint32_t column = 0; column < columns; ++column)
            vertices.push_back({.Uv = {float(column) * width, float(row) * height}});
    for (const Vector2 corner : {Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)})
        vertices.push_back({.Uv = corner});

    Mesh::Indices grid;
    grid.reserve((columns - 1) * (rows - 1) * 6);
    for (uint32_t row = 0; row + 1 < rows; ++row)
        for (uint32_t column = 0; column + 1 < columns; ++column)
        {
            // Two triangles for each cell. With 101 columns, the first cell is 0, 101, 1 and 1,
            // 101, 102.
            const uint32_t v = row * columns + column;
            grid.insert(grid.end(), {v, v + columns, v + 1, v + 1, v + columns, v + columns + 1});
        }
    // The first of the four corners behind the grid. Their triangles below run the same way round
    // as those of the cells.
    const uint32_t n = columns * rows;

    auto *mesh = New<Mesh>("Displacement Wave Mesh");
    mesh->Set(std::move(vertices), {std::move(grid), {n, n + 2, n + 1, n + 1, n + 2, n + 3}});
    // All points lie at the origin, so bounds taken from them would be empty. The default size
    // gives the extents (200, 5, 200).
    mesh->SetBounds({.Extents = Vector3(2 * PatchSize, PatchSize / 20, 2 * PatchSize) * 0.5f});
    return mesh;
}

void GridSnapOcean::CalcGridParams() const
{
    if (!CurrentCamera) return;
    const auto &camera = CurrentCamera->Transform();
    const float size = float(PatchSize), cell = 1 / VertDensity;
    // At the default rate, a level view along z makes the grid begin at the camera's z and end 200
    // ahead, with 100 to either side. The more the camera looks down, the more the grid slides
    // back beneath it.
    const Vector3 corner = camera.Position() + rate * (camera.Forward() * size) - size / 2;
    ShaderValues::Global.Vectors["_GridSnapData"] = {getGridSnapPos(corner.x, cell), OceanHeight,
                                                     getGridSnapPos(corner.z, cell), size};
}

float GridSnapOcean::getGridSnapPos(float pos, float gridDensity)
{
    // Here gridDensity is the size of a cell, not points per unit. With cells of 2, 7.3 becomes 6
    // and -0.5 becomes -2: floor goes down on both sides of zero, so the steps stay even.
    return pos - (pos - std::floor(pos / gridDensity) * gridDensity);
}

void GridSnapOcean::Follow()
{
    // Once found, the camera is kept; the main camera is asked for again only when this reference
    // is empty.
    if (!CurrentCamera) CurrentCamera = Camera::Main();
    if (!CurrentCamera) return;
    CalcGridParams();
    const Vector3 eye = CurrentCamera->Transform().Position();
    for (const Ref<SceneObject> &surface : {globalWaveGO, displacementWaveGO})
        if (surface) surface->Transform().SetPosition({eye.x, OceanHeight, eye.z});
}
