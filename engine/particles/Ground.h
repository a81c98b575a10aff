#pragma once

#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{
/// How much larger things are there that turn towards whoever looks. He sees two of the three axes, and whichever they
/// are, the middle scale lies between theirs.
inline float SizeAt(const Transform *aPlace)
{
    float size = 1;
    for (; aPlace; aPlace = aPlace->Parent())
    {
        const Vector3 scale = glm::abs(aPlace->LocalScale());
        size *= std::max(std::min(scale.x, scale.y), std::min(std::max(scale.x, scale.y), scale.z));
    }
    return size;
}

/// What particles and trails take for the world. It may be an object, such as the canvas of a page: then its units are
/// theirs, its up is where they rise to, and what they leave behind goes with it.
class Ground
{
public:
    Ground() = default;
    /// The ground where that component is; without one, the world itself.
    Ground(const Component *aComponent) : mObject(aComponent ? &aComponent->Transform() : nullptr) {}

    Matrix ToWorld() const { return mObject ? mObject->ToWorld() : Matrix(1); }
    Matrix FromWorld() const { return mObject ? mObject->FromWorld() : Matrix(1); }
    Vector3 PointToWorld(const Vector3 &aPoint) const { return mObject ? mObject->PointToWorld(aPoint) : aPoint; }
    /// Of something else, as seen from it.
    Vector3 PlaceOf(const Transform &aOther) const
    {
        return mObject ? mObject->PointFromWorld(aOther.Position()) : aOther.Position();
    }
    Quaternion TurnOf(const Transform &aOther) const
    {
        return mObject ? glm::inverse(mObject->Rotation()) * aOther.Rotation() : aOther.Rotation();
    }
    /// How large one of its units is in the world.
    float Unit() const
    {
        constexpr float LEAST = 1e-9f; // what has no extent can't be seen, but may be divided by
        return std::max(LEAST, SizeAt(mObject.Get()));
    }

    bool operator==(const Ground &) const = default;

private:
    Ref<Transform> mObject;
};
}
