#pragma once

#include "engine/core/Maths.h"
#include "engine/core/TypeOf.h"

/// Points in double precision. They are equal if all their numbers are; what is no number equals its like.
namespace Quillmark::MathCommon
{
struct Vec2
{
    double x = 0, y = 0;

    bool operator==(const Vec2 &aOther) const;
    /// A hash that equal vectors share, on every device.
    int32_t GetHashCode() const;
    /// "1.5,2".
    std::string ToString() const;
};

struct Vec3
{
    double x = 0, y = 0, z = 0;

    bool operator==(const Vec3 &aOther) const;
    int32_t GetHashCode() const;
    std::string ToString() const;
};
}

/// The engine's vectors in double precision.
class VectorExtension
{
public:
    static Quillmark::MathCommon::Vec2 ToVec2(const Engine::Vector2 &aVector) { return {aVector.x, aVector.y}; }
    static Quillmark::MathCommon::Vec3 ToVec3(const Engine::Vector3 &aVector)
    {
        return {aVector.x, aVector.y, aVector.z};
    }
};

template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::MathCommon::Vec2> = true;
template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::MathCommon::Vec3> = true;
