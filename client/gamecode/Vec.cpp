/*
 * Gives the double precision vectors their equality, hash and text, and describes both types to
 * the engine, with "__tostring" so that Lua can print them. Equality and hash belong together:
 * whoever changes what counts as equal must look at HashOf too.
 */
#include "client/gamecode/Vec.h"

#include "engine/core/Describe.h"

#include <bit>
#include <cmath>

using namespace Engine;

namespace Quillmark::MathCommon
{
static const auto vec2 = Describe<Vec2>("Quillmark.MathCommon.Vec2")
                             .Constructor<>()
                             .Constructor<double, double>()
                             .Members<&Vec2::x, &Vec2::y, &Vec2::GetHashCode, &Vec2::ToString>()
                             .Method<&Vec2::ToString>("__tostring");
static const auto vec3 = Describe<Vec3>("Quillmark.MathCommon.Vec3")
                             .Constructor<>()
                             .Constructor<double, double, double>()
                             .Members<&Vec3::x, &Vec3::y, &Vec3::z, &Vec3::GetHashCode, &Vec3::ToString>()
                             .Method<&Vec3::ToString>("__tostring");

// By the language's own comparison NaN differs even from itself, so a vector that holds one would
// not equal its own copy.
static bool AreEqual(double aLeft, double aRight)
{
    return aLeft == aRight || (std::isnan(aLeft) && std::isnan(aRight));
}

static uint32_t HashOf(double aNumber)
{
    const auto bits = aNumber == 0 ? 0 : std::bit_cast<uint64_t>(aNumber); // 0 and -0 are equal
    // Folds the upper half into the lower, since round numbers differ in their upper bits only:
    // 1.0 has a lower half of 0 and gives 0x3FF00000.
    return uint32_t(bits) ^ uint32_t(bits >> 32);
}

bool Vec2::operator==(const Vec2 &aOther) const { return AreEqual(x, aOther.x) && AreEqual(y, aOther.y); }
// The factor makes the order count: (0, 1) gives 1072693248 and (1, 0) gives 657457152. The
// arithmetic is unsigned, so that overflow wraps instead of being undefined.
int32_t Vec2::GetHashCode() const { return int32_t(HashOf(x) * 397 ^ HashOf(y)); }
std::string Vec2::ToString() const { return Value(x).ToText() + "," + Value(y).ToText(); }

bool Vec3::operator==(const Vec3 &aOther) const
{
    return AreEqual(x, aOther.x) && AreEqual(y, aOther.y) && AreEqual(z, aOther.z);
}
int32_t Vec3::GetHashCode() const { return int32_t((HashOf(x) * 397 ^ HashOf(y)) * 397 ^ HashOf(z)); }
std::string Vec3::ToString() const { return Vec2{x, y}.ToString() + "," + Value(z).ToText(); }
}
