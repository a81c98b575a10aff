#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
class Camera;

/// Whoever looks at things that turn towards him.
class Eye
{
public:
    /// From the world to his picture.
    explicit Eye(const Matrix &aToView);
    /// Without a camera, in front of all.
    static Eye Of(const Camera *aCamera);

    Vector3 Right, Up, Ahead;

    /// The way that he looks at that point.
    Vector3 Toward(const Vector3 &aPoint) const { return mHasPlace ? aPoint - mPlace : Ahead; }

private:
    Vector3 mPlace{};
    bool mHasPlace; // with perspective
};

/// The same way with a length of 1, or with none if it has none.
inline Vector3 Unit(const Vector3 &aWay)
{
    const float length = glm::length(aWay);
    return length > 0 ? aWay / length : Vector3(0);
}
}
