#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
class SceneObject;
}

namespace Quillmark::Framework
{
/// Flat marks on the ground, such as how far a shot reaches and how much of it is loaded. Each is a shape with another
/// one over it, which is filled from 0 to 1.
class GroundMesh
{
public:
    using SceneObject = Engine::SceneObject;
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    /// How many marks there are, each with two objects.
    static constexpr int32_t total = 50;

    /// The number of a mark, which is free for others after `restoreGroundMesh`; -1 if all are taken. The type says how
    /// it is filled: magenta, blue, green or yellow.
    static int32_t InitGroundMesh(int32_t aType);
    static void restoreGroundMesh(int32_t idx);

    // In the world. Numbers that no mark can have draw nothing.
    /// Draws a rectangle from the centre on along its z axis.
    static void DrawQuad(int32_t idx, float halfX, float halfZ, float rate, const Vector3 &centre,
                         const Quaternion &rotation);
    static void DrawCircle(int32_t idx, float aRadius, float rate, const Vector3 &centre);
    /// Open to both sides of its z axis, so many degrees in all.
    static void DrawFan(int32_t idx, float aRadius, float aInnerRadius, float aAngleDegree, float aRate,
                        const Vector3 &centre, const Quaternion &rotation);

    /// The mark's own objects.
    static SceneObject *GetOrInit(int32_t idx, int32_t aType);
    static SceneObject *GetOrInitOverlay(int32_t idx, int32_t aType);

    /// Frees all.
    static void Clear();
};
}
