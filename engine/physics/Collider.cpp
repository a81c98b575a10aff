/*
 * Tells Physics when a collider comes, changes its shape or goes; inactive ones aren't marked
 * until they are enabled.
 */
#include "engine/physics/Collider.h"

#include "engine/core/Describe.h"
#include "engine/physics/Physics.h"

namespace Engine
{
static const auto description = Describe<Collider, Component>("Engine.Collider");

void Collider::OnEnable() { Physics::Mark(*this); }
void Collider::OnDisable() { Physics::Remove(*this); }

void Collider::Reshape()
{
    if (IsActive()) Physics::Mark(*this);
}
}
