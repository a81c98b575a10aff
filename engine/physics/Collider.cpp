#include "engine/physics/Collider.h"

#include "engine/core/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description = Describe<Collider, Component>("Engine.Collider");

void Collider::OnEnable() { Transform().Follow(); }
void Collider::OnDisable() { Physics::Remove(*this); }

void Collider::Reshape()
{
    if (IsActive()) Transform().Follow();
}
}
