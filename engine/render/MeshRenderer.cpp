/*
 * Ties a mesh to the table that finds renderers in a view. While active, a renderer is in that
 * table and, if it has a mesh, in the mesh's list of those that show it. When the mesh's size
 * changes, it calls `Reshape` here, which has the table measure the renderer again.
 */
#include "engine/render/MeshRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/MeshTable.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description = Describe<MeshRenderer, LitRenderer>("Engine.MeshRenderer")
                                    .Property<&MeshRenderer::Mesh, &MeshRenderer::SetMesh>()
                                    .Derived<&MeshRenderer::OwnMesh>();

/// Lives for the whole process, since renderers may end late.
static MeshTable &All()
{
    static auto &all = *new MeshTable;
    return all;
}

void MeshRenderer::Find(const View &aView, std::vector<Drawable *> &aFound) { All().Find(aView, aFound); }

void MeshRenderer::SetMesh(Engine::Mesh *aMesh)
{
    // Has to come before `mMesh` changes, since `Watch` takes the renderer off the list of the
    // current mesh.
    if (IsActive()) Watch(false);
    mMesh = aMesh;
    if (IsActive()) Watch(true);
    Reshape();
}

Mesh *MeshRenderer::OwnMesh()
{
    const Engine::Mesh *mesh = Mesh();
    // Without the test for null, having neither a mesh nor an own one would count as a match and
    // return null.
    if (mesh && mesh == mOwnMesh.Get()) return Mesh();
    mOwnMesh = Keep(New<Engine::Mesh>(mesh ? mesh->Name() : Name()));
    if (mesh) mOwnMesh->Take(*mesh);
    SetMesh(mOwnMesh.Get());
    return Mesh();
}

/// A mesh tells those that show it when its size changes.
void MeshRenderer::Watch(bool aShows)
{
    Engine::Mesh *mesh = Mesh();
    if (!mesh) return;
    std::vector<MeshRenderer *> &all = mesh->mShownBy;
    if (aShows)
    {
        mPlaceInMesh = all.size();
        all.push_back(this);
        return;
    }
    // The last one takes the free place, so nothing is searched or shifted: when A leaves A, B, C,
    // C goes to 0. If this is the last one itself, it is simply popped.
    all[mPlaceInMesh] = all.back();
    all[mPlaceInMesh]->mPlaceInMesh = mPlaceInMesh;
    all.pop_back();
}

void MeshRenderer::Reshape()
{
    if (IsActive()) All().Reshape(*this);
}

void MeshRenderer::OnEnable()
{
    All().Add(*this);
    Watch(true);
}

void MeshRenderer::OnDisable()
{
    Watch(false);
    All().Remove(*this);
}

Bounds MeshRenderer::Bounds() const
{
    const Engine::Mesh *mesh = Mesh();
    return mesh ? mesh->Bounds().Through(Transform().ToWorld()) : Engine::Bounds{Transform().Position(), {}};
}

bool MeshRenderer::IsFor(const Camera *aCamera) const { return aCamera && Mesh(); }

// Needs a mesh, which `IsFor` asks for.
void MeshRenderer::Draw(Painter &aPainter) { DrawParts(aPainter, *Mesh(), Transform().ToWorld()); }
}
