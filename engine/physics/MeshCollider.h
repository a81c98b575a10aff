#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/TriangleMesh.h"

namespace Engine
{
/// As solid as its mesh is, or not at all without one.
class MeshCollider : public Collider
{
public:
    /// Copies of the object share it.
    const std::shared_ptr<TriangleMesh> &Mesh() const { return mMesh; }
    void SetMesh(std::shared_ptr<TriangleMesh> aMesh) { Store(mMesh, std::move(aMesh)); }

    std::optional<Touch> Meet(const Ray &aRay) const override;
    Bounds Extent() const override;
    void Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const override;

private:
    std::shared_ptr<TriangleMesh> mMesh;
};
}
