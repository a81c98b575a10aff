#include "engine/physics/BoxCollider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<BoxCollider, Collider>("Engine.BoxCollider")
                                    .Property<&BoxCollider::Center, &BoxCollider::SetCenter>()
                                    .Property<&BoxCollider::Size, &BoxCollider::SetSize>();

std::optional<Touch> BoxCollider::Meet(const Ray &aRay) const { return TouchBox(aRay, Extent()); }

Bounds BoxCollider::Extent() const { return {mCenter, glm::abs(mSize) * 0.5f}; }
}
