/*
 * Holds the settings of a body in the flat world and passes them on. Setters first limit numbers
 * to a range the simulation can take, then report the change if the body is active; enabling and
 * disabling add it to FlatWorld and remove it. The velocity and spin it was created with are kept
 * for reuse.
 */
#include "engine/physics/FlatBody.h"

#include "engine/core/Describe.h"
#include "engine/physics/FlatWorld.h"

#include <cmath>

namespace Engine
{
static const auto description = Describe<FlatBody, Component>("Engine.FlatBody")
                                    .Property<&FlatBody::IsKinematic, &FlatBody::SetIsKinematic>()
                                    .Property<&FlatBody::Mass, &FlatBody::SetMass>()
                                    .Property<&FlatBody::Gravity, &FlatBody::SetGravity>()
                                    .Property<&FlatBody::Velocity, &FlatBody::SetVelocity>()
                                    .Property<&FlatBody::Spin, &FlatBody::SetSpin>();

/// The nearest number with which the library can reckon.
static float Limit(float aValue, float aLeast, float aMost)
{
    // Clamping would let NaN through. It becomes 0 for a velocity, and the least allowed, 0.001,
    // for a mass.
    return std::isnan(aValue) ? std::max(aLeast, 0.0f) : std::clamp(aValue, aLeast, aMost);
}

static Vector2 Limit(const Vector2 &aValue)
{
    constexpr float MOST = 1e6f;
    return {Limit(aValue.x, -MOST, MOST), Limit(aValue.y, -MOST, MOST)};
}

void FlatBody::SetIsKinematic(bool aIsKinematic)
{
    mIsKinematic = aIsKinematic;
    Change();
}

void FlatBody::SetMass(float aMass)
{
    mMass = Limit(aMass, 1e-3f, 1e6f);
    Change();
}

void FlatBody::SetGravity(const Vector2 &aGravity)
{
    mGravity = Limit(aGravity);
    Change();
}

void FlatBody::SetVelocity(const Vector2 &aVelocity)
{
    mVelocity = Limit(aVelocity);
    Change();
}

void FlatBody::SetSpin(float aSpin)
{
    mSpin = Limit(aSpin, -1e6f, 1e6f);
    Change();
}

// Taken before any movement changes them, so that OnReused can start the body afresh.
void FlatBody::OnCreate() { mFirst.emplace(mVelocity, mSpin); }

void FlatBody::OnReused()
{
    if (!mFirst) return;
    // Through the setters, so that an active body's change reaches the world as well.
    SetVelocity(mFirst->first);
    SetSpin(mFirst->second);
}

void FlatBody::OnEnable() { FlatWorld::Get().Add(*this); }
void FlatBody::OnDisable() { FlatWorld::Get().Remove(*this); }

void FlatBody::Change()
{
    // While inactive, only the fields change.
    if (IsActive()) FlatWorld::Get().Change(*this);
}
}
