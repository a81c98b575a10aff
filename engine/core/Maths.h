#pragma once

#include "engine/core/TypeOf.h"

#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <optional>

/// The world is left-handed: x right, y up, z forward. Angles are in degrees.
namespace Engine
{
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix = glm::mat4;

struct Color
{
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Color &) const = default;
    /// As shaders have it.
    explicit operator Vector4() const { return {r, g, b, a}; }

    friend Color operator+(const Color &aLeft, const Color &aRight)
    {
        return {aLeft.r + aRight.r, aLeft.g + aRight.g, aLeft.b + aRight.b, aLeft.a + aRight.a};
    }
    friend Color operator-(const Color &aLeft, const Color &aRight) { return aLeft + aRight * -1; }
    friend Color operator*(const Color &aLeft, const Color &aRight)
    {
        return {aLeft.r * aRight.r, aLeft.g * aRight.g, aLeft.b * aRight.b, aLeft.a * aRight.a};
    }
    friend Color operator*(const Color &aColor, float aFactor)
    {
        return aColor * Color{aFactor, aFactor, aFactor, aFactor};
    }
};

struct Rect
{
    Vector2 Position{};
    Vector2 Size{};

    Vector2 Max() const { return Position + Size; }
    Vector2 Center() const { return Position + Size * 0.5f; }
    bool Contains(const Vector2 &aPoint) const;
};

/// A box along the axes of its space.
struct Bounds
{
    Vector3 Center{};
    /// From the middle to its sides.
    Vector3 Extents{};

    /// The smallest one along the target's axes that holds this one.
    Bounds Through(const Matrix &aPlacement) const
    {
        const auto reach = [&](int aAxis) { return glm::abs(Vector3(aPlacement[aAxis])) * Extents[aAxis]; };
        return {Vector3(aPlacement * Vector4(Center, 1)), reach(0) + reach(1) + reach(2)};
    }
};

struct Ray
{
    Vector3 Origin{};
    /// Of any length.
    Vector3 Direction{0, 0, 1};
};

template <>
inline constexpr bool IS_VALUE<Vector2> = true;
template <>
inline constexpr bool IS_VALUE<Vector3> = true;
template <>
inline constexpr bool IS_VALUE<Vector4> = true;
template <>
inline constexpr bool IS_VALUE<Quaternion> = true;
template <>
inline constexpr bool IS_VALUE<Matrix> = true;
template <>
inline constexpr bool IS_VALUE<Color> = true;
template <>
inline constexpr bool IS_VALUE<Rect> = true;
template <>
inline constexpr bool IS_VALUE<Bounds> = true;
template <>
inline constexpr bool IS_VALUE<Ray> = true;

/// "red", "#f00", "#ff0000" or "#ff0000c0"; none if the text is no such colour.
std::optional<Color> ParseColor(std::string_view aText);

/// Whether two points are the same for all practical purposes: closer than 0.00001.
bool Same(const Vector2 &aLeft, const Vector2 &aRight);
bool Same(const Vector3 &aLeft, const Vector3 &aRight);

/// Turns about z first, then x, then y.
Quaternion FromEuler(const Vector3 &aDegrees);
/// Angles from 0 up to 360, exact for quarter turns about one axis.
Vector3 ToEuler(const Quaternion &aRotation);

/// The shortest turn from one direction to the other; none if one has no length. Between opposite ones it goes about z,
/// so that what lies flat before the camera stays so.
Quaternion TurnBetween(const Vector3 &aFrom, const Vector3 &aTo);

/// Turned so that z points along aForward; unturned if that has no length. Along aUp itself, it is the shortest turn.
Quaternion LookAlong(const Vector3 &aForward, const Vector3 &aUp = {0, 1, 0});

Matrix Placement(const Vector3 &aPosition, const Quaternion &aRotation, const Vector3 &aScale);
}
