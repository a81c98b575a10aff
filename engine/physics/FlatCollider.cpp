/*
 * Tells the flat world when a collider comes, changes or goes. Setters, enabling and a new parent
 * all end in Reshape(), which just marks it; the shape is made later, when the world's step places
 * it. Disabling and destroying take it out at once.
 */
#include "engine/physics/FlatCollider.h"

#include "engine/core/Describe.h"
#include "engine/physics/FlatWorld.h"

namespace Engine
{
static const auto contactDescription =
    Describe<FlatContact>("Engine.FlatContact")
        .Members<&FlatContact::Own, &FlatContact::Other, &FlatContact::IsSolid, &FlatContact::Point,
                 &FlatContact::Normal, &FlatContact::Velocity>();
static const auto description = Describe<FlatCollider, Component>("Engine.FlatCollider")
                                    .Property<&FlatCollider::Center, &FlatCollider::SetCenter>()
                                    .Property<&FlatCollider::IsTrigger, &FlatCollider::SetIsTrigger>()
                                    .Property<&FlatCollider::Bounce, &FlatCollider::SetBounce>()
                                    .Property<&FlatCollider::Friction, &FlatCollider::SetFriction>()
                                    .Members<&FlatCollider::OnTouch, &FlatCollider::OnPart>();

void FlatCollider::OnEnable() { Reshape(); }
void FlatCollider::OnDisable() { FlatWorld::Get().Remove(*this); }
void FlatCollider::OnDestroy() { FlatWorld::Get().Remove(*this); } // by someone who hears that it is disabled
void FlatCollider::OnParentChanged() { Reshape(); }

void FlatCollider::Reshape()
{
    // Without this, Place() would keep the old body and, at an unchanged placement, the old shape
    // too.
    mFits = false;
    if (IsActive()) FlatWorld::Get().Mark(*this);
}
}
