#pragma once

#include "engine/core/Maths.h"

namespace Quillmark::Framework
{
/// Small sums about places and ways in the world.
class MathUtil
{
public:
    /// In degrees clockwise from one way to the other. Ways that are the same, but not equally long, are a whole turn
    /// apart.
    static float VectorAngle(const Engine::Vector2 &aFrom, const Engine::Vector2 &aTo);
};
}
