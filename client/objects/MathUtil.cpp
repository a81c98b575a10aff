/*
 * Tests points and circles against shapes on a plane, and measures the angle between two ways. The
 * triangle and fan tests rest on the sign of EvaluatePointToLine, which is positive to the right
 * of the way from its first line point to its second, with x to the right and y up. The segment
 * test takes its length from InverseSqrtFast and is slightly inexact for that; the fan test uses
 * it for its straight sides.
 */
#include "client/objects/MathUtil.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;

namespace Quillmark::Framework
{
static float Square(const Vector2 &aWay) { return glm::dot(aWay, aWay); }

bool MathUtil::IsPointInTriangle(float x, float y, float x1, float y1, float x2, float y2, float x3, float y3)
{
    const float first = EvaluatePointToLine(x, y, x1, y1, x2, y2), second = EvaluatePointToLine(x, y, x2, y2, x3, y3),
                third = EvaluatePointToLine(x, y, x3, y3, x1, y1);
    // No two sides may disagree, so the corners can be given in either turning order. A 0 agrees
    // with both signs, which lets the border count.
    return first * second >= 0 && third * second >= 0 && first * third >= 0;
}

bool MathUtil::IsCircleIntersectLineSeg(float x, float y, float r, float x1, float y1, float x2, float y2)
{
    const Vector2 center(x, y), from(x1, y1), to(x2, y2), way = to - from;
    const float length = 1 / InverseSqrtFast(Square(way));
    const float along = glm::dot(center - from, way) / length;
    // The nearest point is held between the ends. For (0, 0) to (10, 0) and a centre of (3, 4) it
    // is about (3, 0), so a radius of 5 meets it. A segment without length acts as its first
    // point.
    const Vector2 nearest = along <= 0 ? from : along >= length ? to : from + way / length * along;
    return Square(center - nearest) <= r * r;
}

bool MathUtil::IsCircleIntersectFan(float x, float y, float r, float x1, float y1, float x2, float y2, float theta)
{
    const Vector2 tip(x1, y1), axis = Vector2(x2, y2) - tip;
    const float reach = 1 / InverseSqrtFast(Square(axis)) + r;
    if (Square(Vector2(x, y) - tip) > reach * reach) return false;

    const float half = std::min(theta / 2, std::numbers::pi_v<float>), cos = std::cos(half), sin = std::sin(half);
    const Vector2 left = tip + Vector2(axis.x * cos - axis.y * sin, axis.x * sin + axis.y * cos),
                  right = tip + Vector2(axis.x * cos + axis.y * sin, axis.y * cos - axis.x * sin);
    const bool isRightOfLeft = EvaluatePointToLine(x, y, x1, y1, left.x, left.y) >= 0,
               isLeftOfRight = EvaluatePointToLine(x, y, right.x, right.y, x1, y1) >= 0;
    // A fan of more than half a turn leaves out only a narrow wedge, so being on the inner side of
    // one edge is enough.
    const bool isWide = theta > std::numbers::pi_v<float>;
    return (isWide ? isRightOfLeft || isLeftOfRight : isRightOfLeft && isLeftOfRight) ||
           IsCircleIntersectLineSeg(x, y, r, x1, y1, left.x, left.y) ||
           IsCircleIntersectLineSeg(x, y, r, x1, y1, right.x, right.y);
}

bool MathUtil::PolygonContainsPointXZ(const std::vector<Vector3> &aPolygon, const Vector3 &aPoint)
{
    bool contains = false;
    for (size_t i = 0; i < aPolygon.size(); ++i)
    {
        const Vector3 &to = aPolygon[i], &from = aPolygon[(i ? i : aPolygon.size()) - 1];
        // Skips edges that don't cross the point's z. Level ones are among them, so the division
        // below never meets a zero. Each crossing at a smaller x flips the answer, and an odd
        // number means inside.
        if ((to.z < aPoint.z) == (from.z < aPoint.z)) continue;
        contains ^= to.x + (aPoint.z - to.z) / (from.z - to.z) * (from.x - to.x) < aPoint.x;
    }
    return contains;
}

float MathUtil::VectorAngle(const Vector2 &aFrom, const Vector2 &aTo)
{
    constexpr float NOTHING = 9.99999944e-11f;
    if (Square(aFrom - aTo) < NOTHING) return 0;
    if (Square(aFrom + aTo) < NOTHING) return 180;
    const float lengths = std::sqrt(Square(aFrom) * Square(aTo));
    // Rounding can push the quotient just past 1, where acos has no result.
    const float angle =
        lengths < 1e-15f ? 0 : std::acos(std::clamp(glm::dot(aFrom, aTo) / lengths, -1.0f, 1.0f)) * 57.29578f;
    // From (0, 1) to (1, 0) the cross product is -1, which gives 90; the other way about it is 1,
    // which gives 270.
    return aFrom.x * aTo.y - aFrom.y * aTo.x < 0 ? angle : 360 - angle;
}
}
