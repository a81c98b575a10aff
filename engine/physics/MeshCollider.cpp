/*
 * Passes questions about a collider's shape on to its triangle mesh; without one, rays meet
 * nothing, the bounds are the default ones and no solid is visited.
 */
#include "engine/physics/MeshCollider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<MeshCollider, Collider>("Engine.MeshCollider").Property<&MeshCollider::Mesh, &MeshCollider::SetMesh>();

std::optional<Touch> MeshCollider::Meet(const Ray &aRay) const { return mMesh ? mMesh->Meet(aRay) : std::nullopt; }

Bounds MeshCollider::Extent() const { return mMesh ? mMesh->Extent() : Bounds(); }

void MeshCollider::Visit(const Bounds &aNear, const std::function<void(const Solid &)> &aVisit) const
{
    if (mMesh) mMesh->Visit(aNear, aVisit);
}
}
