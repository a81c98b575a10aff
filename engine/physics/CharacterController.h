#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// What a character has come upon in a move.
struct CharacterTouch
{
    bool Sides = false, Above = false, Below = false;
};

/// Somebody who walks among the colliders, as an upright capsule. Nothing pulls it down: whoever moves it does that
/// too. Its size is scaled with its object; colliders on that and below don't stop it.
class CharacterController : public Component
{
public:
    /// Of the capsule, in the object's space: by default, the object's place is at its feet.
    Vector3 Center{0, 1, 0};
    float Radius = 0.5f;
    float Height = 2;
    /// How high a step it climbs, in units.
    float StepHeight = 0.3f;
    /// How steep the ground may be on which it walks, in degrees.
    float SlopeLimit = 45;

    /// Moves it by that distance in the world, as far as it gets: along walls, up slopes and over steps. Where it
    /// stands within something it first gets out.
    CharacterTouch Move(const Vector3 &aDistance);
    /// After the last move.
    bool IsOnGround() const { return mIsOnGround; }

private:
    class Walk;

    bool mIsOnGround = false;
};
}
