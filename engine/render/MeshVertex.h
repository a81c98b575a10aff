#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
/// A corner of a mesh's triangles. What a mesh doesn't tell about it is as here.
struct MeshVertex
{
    Vector3 Position{};
    Vector3 Normal{0, 0, -1};
    /// For shaders to take as they like: not clamped, and not multiplied by alpha.
    Vector4 Color{1};
    Vector2 Uv{};
    Vector2 Extra{};
    /// Along the texture's x; w is 1, or -1 where its y goes the other way.
    Vector4 Tangent{1, 0, 0, 1};
};

/// What bones change of it.
struct PosedVertex
{
    Vector3 Position, Normal;
    Vector4 Tangent;
};
}
