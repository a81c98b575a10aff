/*
 * Registers both vectors with the engine, to be made either as zeros or from their coordinates.
 */
#include "client/util/Vec.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::MathCommon
{
// The struct declares no constructor, so the two numbers fill its fields in declared order.
static const auto vec2 = Describe<Vec2>("Quillmark.MathCommon.Vec2")
                             .Constructor<>()
                             .Constructor<double, double>()
                             .Members<&Vec2::x, &Vec2::y>();
static const auto vec3 = Describe<Vec3>("Quillmark.MathCommon.Vec3")
                             .Constructor<>()
                             .Constructor<double, double, double>()
                             .Members<&Vec3::x, &Vec3::y, &Vec3::z>();
}
