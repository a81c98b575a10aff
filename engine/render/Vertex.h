#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Picture.h"

#include <array>

namespace Engine
{
/// A corner of a triangle, as the graphics card takes it.
struct Vertex
{
    Vector3 Position{};
    /// Not multiplied by alpha.
    Pixel Color{255};
    /// In the texture: from 0 to 1, y up.
    Vector2 Uv{};
    /// For shaders of their own.
    Vector2 Extra{};
};

/// Corners in turn around it: two triangles, with the first and the third corner in common.
using Quad = std::array<Vertex, 4>;

inline Pixel ToPixel(const Color &aColor)
{
    const Vector4 color(aColor);
    return Pixel(glm::min(glm::max(Vector4(0), color), 1.0f) * 255.0f + 0.5f); // NaN becomes 0
}

/// Each part by its fellow, where 255 is 1.
inline Pixel Times(Pixel aLeft, Pixel aRight)
{
    return Pixel((glm::u32vec4(aLeft) * glm::u32vec4(aRight) + 127u) / 255u);
}
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::Vertex> = true;
