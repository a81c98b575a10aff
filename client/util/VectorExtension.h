/*
 * Copies the engine's vectors field by field into double ones; widening adds no digits that the
 * source lacked.
 */
#pragma once

#include "client/util/Vec.h"
#include "engine/core/Maths.h"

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
