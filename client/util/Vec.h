/*
 * Defines plain double vectors that start at zero and compare exactly, without tolerance.
 */
#pragma once

#include "engine/core/TypeOf.h"

/// Points in double precision.
namespace Quillmark::MathCommon
{
struct Vec2
{
    double x = 0, y = 0;

    bool operator==(const Vec2 &) const = default;
};

struct Vec3
{
    double x = 0, y = 0, z = 0;

    bool operator==(const Vec3 &) const = default;
};
}

// This must stand in the header, since a specialization has to be seen before its first use.
template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::MathCommon::Vec2> = true;
template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::MathCommon::Vec3> = true;
