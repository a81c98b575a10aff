#pragma once

#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
/// What particles and trails take for the world. It may be an object, such as the canvas of a page: then its units are
/// theirs, its up is where they rise to, and what they leave behind goes with it.
class Ground
{
public:
    Ground() = default;
    /// Where that component is; none is the world itself.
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
        if (!mObject) return 1;
        return std::max(LEAST, std::cbrt(std::abs(glm::determinant(glm::mat3(mObject->ToWorld())))));
    }

    bool operator==(const Ground &) const = default;

private:
    Ref<Transform> mObject;
};
}
