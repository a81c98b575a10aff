#pragma once

#include "engine/physics/FlatContact.h"
#include "engine/physics/FlatOutline.h"
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"

class b2Body;

namespace Engine
{
class FlatBody;

/// Touches others of its kind in the plane of x and y. Its shape moves, turns and is scaled with its object, wherever
/// that is along z. It belongs to the nearest active body on its object or above. Without one it is firm ground, which
/// bodies touch, but not other ground.
class FlatCollider : public Component
{
public:
    /// Where the shape lies, from its object.
    const Vector2 &Center() const { return mCenter; }
    void SetCenter(const Vector2 &aCenter) { Store(mCenter, aCenter); }
    /// Others pass through it.
    bool IsTrigger() const { return mIsTrigger; }
    void SetIsTrigger(bool aIsTrigger) { Store(mIsTrigger, aIsTrigger); }
    /// How much of its speed what hits it keeps: from 0 to 1. Of two, the greater one counts.
    float Bounce() const { return mBounce; }
    void SetBounce(float aBounce) { Store(mBounce, aBounce); }
    /// 0 is ice.
    float Friction() const { return mFriction; }
    void SetFriction(float aFriction) { Store(mFriction, aFriction); }

    /// For templates and scripts; components implement `IFlatListener`.
    Event<FlatContact> OnTouch, OnPart;

    /// What it covers, where the space around its center lies like that.
    virtual FlatOutline Outline(const FlatPlacement &aPlacement) const = 0;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnParentChanged() override;

protected:
    /// Writes a field that the shape depends on.
    template <class T>
    void Store(T &aField, T aValue)
    {
        aField = std::move(aValue);
        Reshape();
    }

private:
    friend class FlatWorld;

    void Reshape();

    Vector2 mCenter{0, 0};
    bool mIsTrigger = false;
    float mBounce = 0;
    float mFriction = 0.4f;

    b2Body *mCarrier = nullptr; // its body's, or one of its own; none without a real place
    FlatPlacement mShaped{};    // where it lay on that when its shape was made
    bool mFits = false;         // shape and carrier are as they should be
};
}
