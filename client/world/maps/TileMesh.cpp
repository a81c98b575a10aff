/*
 * Builds the mesh object behind each tile and later rewrites its texture places or colours. Make
 * sets positions only, so callers follow it with SetUvs. Both setters look up the mesh through
 * MeshOf and skip the object if there is none.
 */
#include "client/world/maps/TileMesh.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Game
{
SceneObject *TileMesh::Make(std::span<const Vector3> aPoints, std::span<const uint32_t> aTriangles, Material *aMaterial)
{
    std::vector<MeshVertex> vertices;
    for (const Vector3 &point : aPoints) vertices.push_back({.Position = point});
    SceneObject *tile = SceneObject::Make();
    auto *renderer = tile->Add<MeshRenderer>();
    renderer->SetMaterial(aMaterial);
    // The triangles are indices into aPoints, so both lists must fit together.
    renderer->OwnMesh()->Set(std::move(vertices), {{aTriangles.begin(), aTriangles.end()}});
    return tile;
}

static Mesh *MeshOf(const SceneObject &aTile)
{
    const auto *renderer = aTile.Get<MeshRenderer>();
    return renderer ? renderer->Mesh() : nullptr;
}

// Maps move many tiles in a frame: the lists keep their memory.

void TileMesh::SetUvs(const SceneObject &aTile, std::span<const Vector2> aUvs)
{
    // Shared by all calls, so only one thread at a time may be in here; the same holds for the
    // colours below.
    static std::vector<Vector2> uvs;
    uvs.assign(aUvs.begin(), aUvs.end());
    if (Mesh *mesh = MeshOf(aTile)) mesh->SetUvs(uvs);
}

void TileMesh::SetColors(const SceneObject &aTile, std::span<const Vector4> aColors)
{
    static std::vector<Color> colors;
    colors.clear();
    for (const Vector4 &color : aColors) colors.push_back({color.r, color.g, color.b, color.a});
    if (Mesh *mesh = MeshOf(aTile)) mesh->SetColors(colors);
}
}
