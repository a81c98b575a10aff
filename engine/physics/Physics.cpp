#include "engine/physics/Physics.h"

#include "engine/core/Describe.h"
#include "engine/physics/Bullet.h"
#include "engine/scene/SceneObject.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <cmath>

namespace Engine
{
static const auto hitDescription = Describe<RayHit>("Engine.RayHit")
                                       .Members<&RayHit::Point, &RayHit::Normal, &RayHit::FaceIndex, &RayHit::Distance,
                                                &RayHit::TextureCoordinate, &RayHit::Collider>();
static const auto description =
    Describe<Physics>("Engine.Physics").Members<&Physics::Cast>().Defaults<&Physics::Cast>({Physics::USUAL_LAYERS});

namespace
{
/// All active colliders by their bounds. It lives for the whole process, since they may end late.
auto &tree = *new btDbvt;
}

/// Meets the colliders whose bounds the ray crosses, and keeps the nearest.
class Physics::Search : public btDbvt::ICollide
{
public:
    Search(const Ray &aRay, int32_t aLayers) : mRay(aRay), mLayers(aLayers) {}

    using ICollide::Process;
    void Process(const btDbvtNode *aLeaf) override
    {
        const auto *collider = static_cast<const Collider *>(aLeaf->data);
        if (!(mLayers >> collider->Owner().Layer() & 1)) return;
        const Matrix &fromWorld = collider->mFromWorld;
        const auto touch = collider->Meet(
            {Vector3(fromWorld * Vector4(mRay.Origin, 1)), Vector3(fromWorld * Vector4(mRay.Direction, 0))});
        if (!touch || (mCollider && mNearest.Distance <= touch->Distance)) return;
        mNearest = *touch;
        mCollider = const_cast<Collider *>(collider);
    }

    RayHit Result() const
    {
        if (!mCollider) return {};
        const Vector3 normal = glm::transpose(glm::mat3(mCollider->mFromWorld)) * mNearest.Normal;
        return {.Point = mRay.Origin + mRay.Direction * mNearest.Distance,
                .Normal = glm::normalize(normal),
                .FaceIndex = mNearest.Face,
                .Distance = mNearest.Distance,
                .TextureCoordinate = mNearest.TextureCoordinate,
                .Collider = mCollider};
    }

private:
    const Ray &mRay;
    const int32_t mLayers;
    Touch mNearest;
    Collider *mCollider = nullptr;
};

RayHit Physics::Cast(const Ray &aRay, int32_t aLayers)
{
    const float length = glm::length(aRay.Direction);
    if (!(length > 0) || !std::isfinite(length + aRay.Origin.x + aRay.Origin.y + aRay.Origin.z)) return {};
    Follow();

    const Ray ray{aRay.Origin, aRay.Direction / length};
    btVector3 inverse;
    unsigned int isNegative[3];
    for (int axis = 0; axis < 3; ++axis)
    {
        const float speed = ray.Direction[axis];
        inverse[axis] = speed == 0 ? BT_LARGE_FLOAT : 1 / speed;
        isNegative[axis] = speed < 0;
    }
    static btAlignedObjectArray<const btDbvtNode *> stack;
    Search search(ray, aLayers);
    tree.rayTestInternal(tree.m_root, ToBullet(ray.Origin), {}, inverse, isNegative, BT_LARGE_FLOAT, {0, 0, 0},
                         {0, 0, 0}, stack, search);
    return search.Result();
}

void Physics::Follow()
{
    for (const Ref<Transform> &moved : Transform::TakeMoved())
        if (moved)
            for (Component *component : moved->Owner().Components())
                if (component->IsActive() && component->Is(ClassOf<Collider>()))
                    Place(static_cast<Collider &>(*component));
}

void Physics::Place(Collider &aCollider)
{
    aCollider.mFromWorld = aCollider.Transform().FromWorld();
    const auto [center, extents] = aCollider.Extent().Through(aCollider.Transform().ToWorld());
    const Vector3 farthest = glm::abs(center) + extents;
    if (!std::isfinite(farthest.x + farthest.y + farthest.z)) return Remove(aCollider); // the tree needs real numbers

    btDbvtVolume volume = btDbvtVolume::FromCE(ToBullet(center), ToBullet(extents));
    if (aCollider.mLeaf) tree.update(aCollider.mLeaf, volume);
    else aCollider.mLeaf = tree.insert(volume, &aCollider);
}

void Physics::Remove(Collider &aCollider)
{
    if (btDbvtNode *leaf = std::exchange(aCollider.mLeaf, nullptr)) tree.remove(leaf);
}
}
