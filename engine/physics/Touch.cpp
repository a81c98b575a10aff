/*
 * Finds where a ray first enters a box or a round shape. The box is cut from three pairs of
 * planes, the round shape put together from two balls and the side between them. A ray that starts
 * inside gets no touch.
 */
#include "engine/physics/Touch.h"

#include <glm/gtx/norm.hpp>
#include <limits>

namespace Engine
{
namespace
{
constexpr float NEVER = std::numeric_limits<float>::infinity();

/// When the ray is at the radius from the origin for the first time. Reckoned from where it is nearest to the origin,
/// since far away the numbers are too coarse.
float FirstAt(float aRadius, const Ray &aRay)
{
    const float speed2 = glm::length2(aRay.Direction);
    if (!(speed2 > 0)) return NEVER;
    const float nearest = -glm::dot(aRay.Origin, aRay.Direction) / speed2;
    const float depth2 = aRadius * aRadius - glm::length2(aRay.Origin + aRay.Direction * nearest);
    // With a radius of 1, from (0, 0, -5) along (0, 0, 1), the nearest is at 5 and the result 4. A
    // ray that just grazes counts as a miss.
    return depth2 > 0 ? nearest - std::sqrt(depth2 / speed2) : NEVER;
}
}

std::optional<Touch> TouchBox(const Ray &aRay, const Bounds &aBox)
{
    const Vector3 from = aRay.Origin - aBox.Center;
    float enter = -NEVER, leave = NEVER;
    int side = 0;
    for (int axis = 0; axis < 3; ++axis)
    {
        const float speed = aRay.Direction[axis], extent = aBox.Extents[axis];
        // A ray that runs along these planes misses if it is outside them; otherwise they set no
        // limit.
        if (speed == 0 && std::abs(from[axis]) > extent) return {};
        if (speed == 0) continue;
        const float middle = -from[axis] / speed, reach = extent / std::abs(speed);
        if (middle - reach > enter)
        {
            enter = middle - reach;
            side = axis;
        }
        leave = std::min(leave, middle + reach);
    }
    // The ray must be inside all three pairs at once. A negative enter means that it starts
    // inside, or that the box is behind it.
    if (!(enter >= 0 && enter <= leave)) return {};

    Touch touch{.Distance = enter};
    touch.Normal[side] = aRay.Direction[side] > 0 ? -1 : 1;
    return touch;
}

std::optional<Touch> TouchRound(const Ray &aRay, const Vector3 &aHalf, float aRadius)
{
    const float half = glm::length(aHalf);
    // For a sphere the axis is zero, so both helpers below leave points unchanged.
    const Vector3 axis = half > 0 ? aHalf / half : Vector3(0);
    const auto fromLine = [&](const Vector3 &aPoint)
    { return aPoint - axis * glm::clamp(glm::dot(aPoint, axis), -half, half); };
    if (glm::length2(fromLine(aRay.Origin)) < aRadius * aRadius) return {};

    float first = NEVER;
    for (const Vector3 &end : {aHalf, -aHalf})
        if (const float time = FirstAt(aRadius, {aRay.Origin - end, aRay.Direction}); time >= 0)
            first = std::min(first, time);
    // Seen along the axis, the side is a circle.
    const auto across = [&](const Vector3 &aVector) { return aVector - axis * glm::dot(aVector, axis); };
    const float side = FirstAt(aRadius, {across(aRay.Origin), across(aRay.Direction)});
    // The circle stands for an endless cylinder, so only touches between the ends count; the balls
    // cover the rest. A sphere has a half of 0 and never passes.
    if (side >= 0 && std::abs(glm::dot(aRay.Origin + aRay.Direction * side, axis)) < half)
        first = std::min(first, side);
    if (first == NEVER) return {};
    return Touch{.Distance = first, .Normal = fromLine(aRay.Origin + aRay.Direction * first)};
}
}
