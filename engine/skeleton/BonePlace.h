#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
/// Where a bone is in the space of another, or of the figure: its axes and where it begins.
struct BonePlace
{
    Vector2 X{1, 0}, Y{0, 1}, Origin{};

    static BonePlace Of(const Vector2 &aPosition, float aDegrees, const Vector2 &aScale)
    {
        const float angle = glm::radians(aDegrees), sine = std::sin(angle), cosine = std::cos(angle);
        return {Vector2(cosine, sine) * aScale.x, Vector2(-sine, cosine) * aScale.y, aPosition};
    }

    Vector2 Turn(const Vector2 &aWay) const { return X * aWay.x + Y * aWay.y; }
    /// From the bone's space.
    Vector2 operator*(const Vector2 &aPoint) const { return Turn(aPoint) + Origin; }
    BonePlace operator*(const BonePlace &aInner) const
    {
        return {Turn(aInner.X), Turn(aInner.Y), *this * aInner.Origin};
    }
    /// All zero where it has no extent.
    BonePlace Inverse() const
    {
        const float area = X.x * Y.y - X.y * Y.x, scale = area == 0 ? 0 : 1 / area;
        BonePlace inverse{Vector2(Y.y, -X.y) * scale, Vector2(-Y.x, X.x) * scale, {}};
        inverse.Origin = -inverse.Turn(Origin);
        return inverse;
    }
};
}
