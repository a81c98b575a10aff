#pragma once

#include "engine/scene/Transform.h"

#include <bit>

namespace Quillmark::Framework
{
/// Small sums about places and ways in the world. Most are about the ground, where heights don't count.
class MathUtil
{
public:
    using Transform = Engine::Transform;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

    static constexpr float piDivide180 = 0.0174532924f;

    /// Flat figures look to the right as they are drawn, and are turned about to look to the left.
    static bool IsFacingRight(const Transform &aTransform) { return !(aTransform.LocalAngles().y > 0); }
    static void FacingRight(Transform &aTransform) { aTransform.SetLocalAngles({0, 0, 0}); }
    static void FacingLeft(Transform &aTransform) { aTransform.SetLocalAngles({0, 180, 0}); }

    static Vector2 GetVector2XZ(const Vector3 &aPoint) { return {aPoint.x, aPoint.z}; }
    static float GetDistanceXZ(const Vector3 &a, const Vector3 &b) { return glm::length(GetDirectionXZ(a, b)); }
    static float GetDistanceXZ(const Transform &a, const Transform &b)
    {
        return GetDistanceXZ(a.Position(), b.Position());
    }
    /// The way from a to b on the ground, in its full length.
    static Vector2 GetDirectionXZ(const Vector3 &a, const Vector3 &b) { return GetVector2XZ(b) - GetVector2XZ(a); }
    static Vector2 GetDirectionXZ(const Transform &a, const Transform &b)
    {
        return GetDirectionXZ(a.Position(), b.Position());
    }

    /// 1 / √x, off by less than 0.2 percent.
    static float InverseSqrtFast(float aX)
    {
        const auto guess = std::bit_cast<float>(0x5F375A86 - uint32_t(FloatToIntBits(aX) >> 1));
        return guess * (1.5f - 0.5f * aX * guess * guess);
    }
    static int32_t FloatToIntBits(float aX) { return std::bit_cast<int32_t>(aX); }
    static float IntBitsToFloat(int32_t aBits) { return std::bit_cast<float>(aBits); }
    /// The float's bytes the other way round.
    static int32_t ChangingEndianness(float aX) { return int32_t(__builtin_bswap32(std::bit_cast<uint32_t>(aX))); }

    /// 0 for a point on the line through the two others; otherwise its sign tells the side.
    static float EvaluatePointToLine(float x, float y, float x1, float y1, float x2, float y2)
    {
        return y1 * x2 - x1 * y2 + (y2 - y1) * x + (x1 - x2) * y;
    }
    /// Or on its border.
    static bool IsPointInTriangle(float x, float y, float x1, float y1, float x2, float y2, float x3, float y3);
    static bool IsCircleIntersectLineSeg(float x, float y, float r, float x1, float y1, float x2, float y2);
    /// The fan has its tip at the first point, and the middle of its arc at the second; theta is all of its angle, in
    /// radians.
    static bool IsCircleIntersectFan(float x, float y, float r, float x1, float y1, float x2, float y2, float theta);
    static bool PolygonContainsPointXZ(const std::vector<Vector3> &aPolygon, const Vector3 &aPoint);

    /// The angle in degrees, clockwise from one way to the other. Ways that are the same, but not equally long, are a
    /// whole turn apart.
    static float VectorAngle(const Vector2 &aFrom, const Vector2 &aTo);
};
}
