#include "engine/physics/Collider.h"

#include "engine/core/Describe.h"
#include "engine/physics/Physics.h"

namespace Engine
{
static const auto description = Describe<Collider, Component>("Engine.Collider");

void Collider::OnEnable() { Physics::Enter(*this); }
void Collider::OnDisable() { Physics::Leave(*this); }
}
