/*
 * Answers which colliders a ray meets and which lie near a box, from one shared tree of their
 * world bounds. Colliders are only marked when they come or change; each query first calls Follow,
 * which places the moved ones anew, so the tree is current before it is searched. A ray then goes
 * through the tree to the leaves whose bounds it crosses, is turned into each collider's own space
 * and tested against the real shape. What is done with a touch is left to the kind of search: keep
 * the nearest, or gather them all.
 */
#include "engine/physics/Physics.h"

#include "engine/core/Describe.h"
#include "engine/physics/Bullet.h"
#include "engine/scene/Follower.h"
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
// Both live for the whole process, since colliders may end late.
auto &tree = *new btDbvt; // all active colliders by their bounds
auto &followed = *new Follower;
}

/// Sends a ray, and meets the colliders whose bounds it crosses.
class Physics::Search : public btDbvt::ICollide
{
public:
    /// The tree's search becomes a part of it, without what only thick rays need.
    [[gnu::flatten]] void Send(const Ray &aRay, int32_t aLayers)
    {
        const float length = glm::length(aRay.Direction);
        // A direction without length cannot be divided by it, and the negated test also catches
        // one that is not a number. One sum is enough for the rest, since a single infinite or
        // undefined part spoils it.
        if (!(length > 0) || !std::isfinite(length + aRay.Origin.x + aRay.Origin.y + aRay.Origin.z)) return;
        Follow();

        // With a direction of length 1, the distances that shapes report are world lengths.
        mRay = {aRay.Origin, aRay.Direction / length};
        mLayers = aLayers;
        btVector3 inverse;
        unsigned int isNegative[3];
        for (int axis = 0; axis < 3; ++axis)
        {
            const float speed = mRay.Direction[axis];
            // Along an axis where the ray stands still, a huge number takes the place of a
            // division by zero.
            inverse[axis] = speed == 0 ? BT_LARGE_FLOAT : 1 / speed;
            isNegative[axis] = speed < 0;
        }
        // Kept between calls so that its memory is used again. Two searches at once, nested or on
        // two threads, would share it.
        static btAlignedObjectArray<const btDbvtNode *> stack;
        const btVector3 none(0, 0, 0);
        tree.rayTestInternal(tree.m_root, ToBullet(mRay.Origin), none, inverse, isNegative, BT_LARGE_FLOAT, none, none,
                             stack, *this);
    }

    using ICollide::Process;
    void Process(const btDbvtNode *aLeaf) override
    {
        auto &collider = *static_cast<Collider *>(aLeaf->data);
        // The layer's own bit is shifted down to the lowest place. With USUAL_LAYERS, a collider
        // on layer 2 finds a 0 there and is passed over.
        if (!(mLayers >> collider.Owner().Layer() & 1)) return;
        const Matrix &fromWorld = collider.mFromWorld;
        // The 1 lets the matrix move the origin, the 0 keeps it from moving the direction. The
        // direction is not brought back to length 1: in an object scaled by 2 it has length 0.5,
        // and so a touch at 3 of its lengths is still 3 away in the world.
        const auto touch = collider.Meet(
            {Vector3(fromWorld * Vector4(mRay.Origin, 1)), Vector3(fromWorld * Vector4(mRay.Direction, 0))});
        if (touch) Add(collider, *touch);
    }

protected:
    virtual void Add(Collider &aCollider, const Touch &aTouch) = 0;

    RayHit HitOf(Collider &aCollider, const Touch &aTouch) const
    {
        // Normals turn by the transposed inverse, or they would tilt on stretched objects. Scaled
        // by 2 along x, the normal (1, 1, 0) becomes (0.5, 1, 0) before it gets length 1.
        const Vector3 normal = glm::transpose(glm::mat3(aCollider.mFromWorld)) * aTouch.Normal;
        return {.Point = mRay.Origin + mRay.Direction * aTouch.Distance,
                .Normal = glm::normalize(normal),
                .FaceIndex = aTouch.Face,
                .Distance = aTouch.Distance,
                .TextureCoordinate = aTouch.TextureCoordinate,
                .Collider = &aCollider};
    }

private:
    Ray mRay;
    int32_t mLayers = 0;
};

class Physics::Nearest final : public Search
{
public:
    RayHit Result() const { return mCollider ? HitOf(*mCollider, mTouch) : RayHit(); }

private:
    void Add(Collider &aCollider, const Touch &aTouch) override
    {
        // Of two at the same distance, the one found first stays.
        if (mCollider && mTouch.Distance <= aTouch.Distance) return;
        mTouch = aTouch;
        mCollider = &aCollider;
    }

    Touch mTouch;
    Collider *mCollider = nullptr;
};

class Physics::All final : public Search
{
public:
    std::vector<RayHit> Hits;

private:
    void Add(Collider &aCollider, const Touch &aTouch) override { Hits.push_back(HitOf(aCollider, aTouch)); }
};

RayHit Physics::Cast(const Ray &aRay, int32_t aLayers)
{
    Nearest nearest;
    nearest.Send(aRay, aLayers);
    return nearest.Result();
}

std::vector<RayHit> Physics::CastThrough(const Ray &aRay, int32_t aLayers)
{
    All all;
    all.Send(aRay, aLayers);
    // The hits are a member of the search, so without the move they would be copied.
    return std::move(all.Hits);
}

// Compares bounds only, so a collider may be found whose shape does not reach the box.
std::vector<Collider *> Physics::Near(const Bounds &aBounds)
{
    struct Finder : btDbvt::ICollide
    {
        using ICollide::Process;
        void Process(const btDbvtNode *aLeaf) override { Found.push_back(static_cast<Collider *>(aLeaf->data)); }
        std::vector<Collider *> Found;
    } finder;
    Follow();
    tree.collideTV(tree.m_root, btDbvtVolume::FromCE(ToBullet(aBounds.Center), ToBullet(aBounds.Extents)), finder);
    return std::move(finder.Found);
}

void Physics::Mark(const Collider &aCollider) { followed.Follow(aCollider.Transform()); }

void Physics::Follow()
{
    // References that have become empty are skipped, and so are inactive colliders, which would
    // otherwise get back into the tree.
    for (const Ref<Transform> &moved : followed.TakeMoved())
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
    // A collider taken out here has no leaf any more, and is inserted afresh once it is placed
    // with finite bounds.
    if (!std::isfinite(farthest.x + farthest.y + farthest.z)) return Remove(aCollider); // the tree needs real numbers

    btDbvtVolume volume = btDbvtVolume::FromCE(ToBullet(center), ToBullet(extents));
    if (aCollider.mLeaf) tree.update(aCollider.mLeaf, volume);
    else aCollider.mLeaf = tree.insert(volume, &aCollider);
}

void Physics::Remove(Collider &aCollider)
{
    // Clearing the leaf first makes a second removal harmless, and tells Place to insert instead
    // of update.
    if (btDbvtNode *leaf = std::exchange(aCollider.mLeaf, nullptr)) tree.remove(leaf);
}
}
