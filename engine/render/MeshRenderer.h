#pragma once

#include "engine/render/LitRenderer.h"
#include "engine/render/Mesh.h"
#include "engine/render/View.h"

namespace Engine
{
/// Shows a mesh where its object is. Small meshes of one material are drawn together.
class MeshRenderer : public LitRenderer
{
public:
    /// Others may show the same one.
    Engine::Mesh *Mesh() const { return mMesh.Get(); }
    void SetMesh(Engine::Mesh *aMesh);
    /// For this renderer alone: an empty one if it has none yet, otherwise a copy of what it shows.
    Engine::Mesh *OwnMesh();

    Engine::Bounds Bounds() const override;
    bool IsFor(const Camera *aCamera) const override;
    void Draw(Painter &aPainter) override;

    void OnEnable() override;
    void OnDisable() override;

    /// In such a view, of all active ones.
    static void Find(const View &aView, std::vector<Drawable *> &aFound);

private:
    friend class Engine::Mesh;
    friend class MeshTable;

    void Reshape();
    void Watch(bool aShows);

    Kept<Engine::Mesh> mMesh, mOwnMesh;
    size_t mPlace = 0, mPlaceInMesh = 0; // in the lists of all active ones, and of those that show the same
};
}
