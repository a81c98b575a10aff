#pragma once

#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatCollider.h"
#include "engine/scene/Follower.h"

#include <box2d/b2_world.h>
#include <box2d/b2_world_callbacks.h>
#include <map>
#include <set>

namespace Engine
{
/// Where flat bodies move and flat colliders touch: keeps the library's world in step with the scene, and tells what
/// happens there. It begins with the first of them.
class FlatWorld : b2ContactListener, b2ContactFilter
{
public:
    static FlatWorld &Get();

    /// It has come, or is no longer as it was.
    void Mark(const Component &aComponent) { mFollowed.Follow(aComponent.Transform()); }
    void Change(FlatBody &aBody) { mChangedBodies.insert(&aBody); }
    void Add(FlatBody &aBody);
    void Remove(FlatBody &aBody);
    void Remove(FlatCollider &aCollider);

private:
    /// A touch as one of the two sees it.
    struct Side
    {
        FlatContact Contact;
        int Count = 0; // how many pairs of their parts touch
        bool IsTold = false, WasSolid = false;
    };
    /// The colliders' numbers, the own one first, so that the order in which things are told is always the same.
    using Key = std::pair<int32_t, int32_t>;

    FlatWorld();

    void Step();
    void Follow();
    void Place(FlatBody &aBody);
    void Move(FlatBody &aBody, const Vector3 &aPlace);
    void Weigh(FlatBody &aBody);
    void Place(FlatCollider &aCollider);
    void Strip(FlatCollider &aCollider);
    b2Body *MakeCarrier(const Vector3 &aPlace, FlatBody *aBody);
    /// Brings objects to where their bodies have gone.
    void Show();
    void Report();
    void TellAll(const Key &aKey);
    /// Tells the next thing about a touch, if there is one.
    bool Tell(const Key &aKey);

    void BeginContact(b2Contact *aContact) override;
    void EndContact(b2Contact *aContact) override;
    void PreSolve(b2Contact *aContact, const b2Manifold *aBefore) override;
    bool ShouldCollide(b2Fixture *aFirst, b2Fixture *aSecond) override;

    b2World mWorld{{0, 0}};
    Follower mFollowed;
    std::map<int32_t, FlatBody *> mFalling; // the oldest first
    std::vector<FlatBody *> mPushing;       // those that code has moved since the last step
    std::set<Ref<FlatBody>> mChangedBodies;
    std::map<Key, Side> mSides;
    std::vector<Key> mChanged;
};
}
