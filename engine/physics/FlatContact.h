#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
class FlatCollider;

/// Two flat colliders that touch each other, or no longer do, as one of them sees it.
struct FlatContact
{
    Ref<FlatCollider> Own, Other;
    /// They collide. Otherwise one of them is a trigger, and they pass through each other.
    bool IsSolid = false;
    /// Where a collision has begun; zero at its end, and with triggers, as all that follows.
    Vector2 Point{};
    /// Out of the other one, of length 1.
    Vector2 Normal{};
    /// How the other one came, seen from the own one, in units a second.
    Vector2 Velocity{};
};

/// Components that implement it hear what the colliders of their object touch, or on a body's object, all colliders of
/// that body. They hear it in the physics phase; but of the end of what is switched off or destroyed at once, while it
/// is still there. Those that are switched off with their object hear of the end, too.
class IFlatListener
{
public:
    virtual void OnTouch(const FlatContact &aContact) = 0;
    virtual void OnPart(const FlatContact &aContact) = 0;

protected:
    ~IFlatListener() = default;
};
}
