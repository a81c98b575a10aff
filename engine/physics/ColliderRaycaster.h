#pragma once

#include "engine/physics/Physics.h"
#include "engine/render/Raycaster.h"

namespace Engine
{
/// On a camera's object: lets pointers meet the colliders that the camera sees. What is seen of them is met: the one
/// that is drawn over the others, unless a solid one is nearer. Of what isn't drawn, it is the nearest.
class ColliderRaycaster : public Raycaster
{
public:
    /// Of those that the camera draws, the ones that count, a bit each.
    int32_t Layers = Physics::USUAL_LAYERS;

    Hit Find(const Vector2 &aPoint) const override;
};
}
