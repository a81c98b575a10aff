/*
 * Does the geometry behind the engine's vectors, quaternions, matrices and colours, and describes
 * these types for scripts. The small functions at the top are there to be described, as operators
 * like __add or as members. The constants after them build the descriptions while the program
 * starts. The functions from Rect::Contains on serve C++ code, and several of them, such as
 * LookAlong, are described as well.
 */
#include "engine/core/Maths.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <charconv>
#include <glm/geometric.hpp>
#include <glm/gtx/norm.hpp>

namespace Engine
{
namespace
{
constexpr Vector3 UP(0, 1, 0);
// The constructor takes w first, then x, y and z.
constexpr Quaternion UNTURNED(1, 0, 0, 0);

template <class V>
V Add(const V &aLeft, const V &aRight)
{
    return aLeft + aRight;
}
template <class V>
V Subtract(const V &aLeft, const V &aRight)
{
    return aLeft - aRight;
}
template <class V>
V Scale(const V &aVector, float aFactor)
{
    return aVector * aFactor;
}
// Lets the number stand on the left: 2 * v as well as v * 2. Both go by __mul and differ in the
// types of their operands.
template <class V>
V ScaledBy(float aFactor, const V &aVector)
{
    return aVector * aFactor;
}
template <class V>
V Shrink(const V &aVector, float aDivisor)
{
    return aVector / aDivisor;
}
template <class V>
V Negate(const V &aVector, const V &) // Lua hands the operand over twice
{
    return -aVector;
}
template <class V>
bool Equal(const V &aLeft, const V &aRight)
{
    // Compares squares and so needs no root: 1e-10 is 0.00001 squared.
    return glm::distance2(aLeft, aRight) < 1e-10f;
}
template <class V>
float Length(const V &aVector)
{
    return glm::length(aVector);
}
/// Of a vector without a length, the vector itself.
template <class V>
V Normalize(const V &aVector)
{
    const float length = glm::length(aVector);
    // Dividing by a length of 0 would give NaN.
    return length > 0 ? aVector / length : aVector;
}
template <class V>
float Dot(const V &aLeft, const V &aRight)
{
    return glm::dot(aLeft, aRight);
}
template <class V>
float Distance(const V &aLeft, const V &aRight)
{
    return glm::distance(aLeft, aRight);
}
template <class V>
V Lerp(const V &aFrom, const V &aTo, float aPart)
{
    // The part is held to 0 through 1: from 2 to 6, a part of 0.25 gives 3 and a part of 1.5 gives
    // 6, not 8.
    return aFrom + (aTo - aFrom) * glm::clamp(aPart, 0.0f, 1.0f);
}

template <class V>
const Describe<V> &WithOperators(const Describe<V> &aDescription)
{
    // Shared by the three vector types. It hands the description on, so that a type can add its
    // own, as Vector3 does with Cross.
    return aDescription.template Method<&Add<V>>("__add")
        .template Method<&Subtract<V>>("__sub")
        .template Method<&Scale<V>>("__mul")
        .template Method<&ScaledBy<V>>("__mul")
        .template Method<&Shrink<V>>("__div")
        .template Method<&Negate<V>>("__unm")
        .template Method<&Equal<V>>("__eq")
        .template Members<&Length<V>, &Normalize<V>, &Dot<V>, &Distance<V>, &Lerp<V>>();
}

// The right one turns first, then the left.
Quaternion Turn(const Quaternion &aLeft, const Quaternion &aRight) { return aLeft * aRight; }
Vector3 TurnPoint(const Quaternion &aRotation, const Vector3 &aPoint) { return aRotation * aPoint; }
bool EqualTurn(const Quaternion &aLeft, const Quaternion &aRight)
{
    // A quaternion and its negative are the same turn, hence the absolute value. The dot product
    // is the cosine of half the angle between the turns, so those within about 0.16 degrees count
    // as equal.
    return std::abs(glm::dot(aLeft, aRight)) > 0.999999f;
}
Quaternion Euler(float aX, float aY, float aZ) { return FromEuler({aX, aY, aZ}); }
Vector3 Cross(const Vector3 &aLeft, const Vector3 &aRight) { return glm::cross(aLeft, aRight); }
Color Tint(const Color &aLeft, const Color &aRight) { return aLeft * aRight; }
// Exact, unlike the comparison of vectors.
bool EqualColor(const Color &aLeft, const Color &aRight) { return aLeft == aRight; }

// A point goes through aInner first, then through aOuter.
Matrix Combine(const Matrix &aOuter, const Matrix &aInner) { return aOuter * aInner; }
// The 1 as fourth component lets the matrix's translation act on the point; with 0 it would only
// be turned and scaled.
Vector3 Move(const Matrix &aPlacement, const Vector3 &aPoint) { return Vector3(aPlacement * Vector4(aPoint, 1)); }

Quaternion Unturned() { return UNTURNED; }
Quaternion TurnAbout(const Vector3 &aAxis, float aDegrees)
{
    // An axis without length stays zero in Normalize. Only w is left then, and the outer normalize
    // makes that no turn at all.
    return glm::normalize(glm::angleAxis(glm::radians(aDegrees), Normalize(aAxis)));
}
Quaternion Blend(const Quaternion &aFrom, const Quaternion &aTo, float aPart)
{
    // slerp goes the shorter way round, even if the two quaternions have opposite signs.
    return glm::slerp(aFrom, aTo, glm::clamp(aPart, 0.0f, 1.0f));
}
Quaternion Inverse(const Quaternion &aRotation) { return glm::inverse(aRotation); }

const auto vector2 = WithOperators(Describe<Vector2>("Engine.Vector2")
                                       .Constructor<>()
                                       .Constructor<float, float>()
                                       .Members<&Vector2::x, &Vector2::y>());
const auto vector3 = WithOperators(Describe<Vector3>("Engine.Vector3")
                                       .Constructor<>()
                                       .Constructor<float, float, float>()
                                       .Members<&Vector3::x, &Vector3::y, &Vector3::z>())
                         .Members<&Cross>();
const auto vector4 = WithOperators(Describe<Vector4>("Engine.Vector4")
                                       .Constructor<>()
                                       .Constructor<float, float, float, float>()
                                       .Members<&Vector4::x, &Vector4::y, &Vector4::z, &Vector4::w>());
// The default given for LookAlong repeats the one in its C++ declaration, so the two have to
// change together. UP is constexpr and therefore ready while this runs at program start.
const auto quaternion = Describe<Quaternion>("Engine.Quaternion")
                            .MadeBy<&Unturned>()
                            .Members<&Quaternion::x, &Quaternion::y, &Quaternion::z, &Quaternion::w, &Euler, &ToEuler,
                                     &LookAlong, &TurnAbout, &TurnBetween, &Blend, &Inverse>()
                            .Defaults<&LookAlong>({Value::From(TypeOf<Vector3>(), &UP)})
                            .Method<&Turn>("__mul")
                            .Method<&TurnPoint>("__mul")
                            .Method<&EqualTurn>("__eq");
const auto matrix = Describe<Matrix>("Engine.Matrix")
                        .Constructor<>()
                        .Members<&Placement>()
                        .Method<&Combine>("__mul")
                        .Method<&Move>("__mul");
// Multiplies in three ways: colour by number, number by colour, and colour by colour, part by
// part. WithOperators would not fit, as it needs lengths and dot products.
const auto color = Describe<Color>("Engine.Color")
                       .Constructor<>()
                       .Constructor<float, float, float>()
                       .Constructor<float, float, float, float>()
                       .Members<&Color::r, &Color::g, &Color::b, &Color::a, &Lerp<Color>>()
                       .Method<&Add<Color>>("__add")
                       .Method<&Subtract<Color>>("__sub")
                       .Method<&Scale<Color>>("__mul")
                       .Method<&ScaledBy<Color>>("__mul")
                       .Method<&Tint>("__mul")
                       .Method<&EqualColor>("__eq");
const auto rect = Describe<Rect>("Engine.Rect")
                      .Constructor<>()
                      .Constructor<Vector2, Vector2>()
                      .Members<&Rect::Position, &Rect::Size, &Rect::Contains>()
                      .Derived<&Rect::Max>()
                      .Derived<&Rect::Center>();
const auto bounds =
    Describe<Bounds>("Engine.Bounds").Constructor<Vector3, Vector3>().Members<&Bounds::Center, &Bounds::Extents>();
const auto ray = Describe<Ray>("Engine.Ray").Constructor<Vector3, Vector3>().Members<&Ray::Origin, &Ray::Direction>();
}

// The lower edges belong to it, the upper ones don't: with position 0 and size 10, 0 is inside and
// 10 is not. Rectangles side by side thus share no point, and one without size holds none.
bool Rect::Contains(const Vector2 &aPoint) const
{
    const Vector2 max = Max();
    return aPoint.x >= Position.x && aPoint.y >= Position.y && aPoint.x < max.x && aPoint.y < max.y;
}

// Names and digits both end up in one number, red in the top byte and alpha in the lowest, which
// is split into parts from 0 to 1 at the end.
std::optional<Color> ParseColor(std::string_view aText)
{
    constexpr std::pair<std::string_view, uint32_t> NAMES[] = {
        {"red", 0xff0000ff},     {"green", 0x008000ff},    {"blue", 0x0000ffff},     {"white", 0xffffffff},
        {"black", 0x000000ff},   {"yellow", 0xffff00ff},   {"cyan", 0x00ffffff},     {"aqua", 0x00ffffff},
        {"magenta", 0xff00ffff}, {"fuchsia", 0xff00ffff},  {"grey", 0x808080ff},     {"gray", 0x808080ff},
        {"orange", 0xffa500ff},  {"purple", 0x800080ff},   {"brown", 0xa52a2aff},    {"silver", 0xc0c0c0ff},
        {"lime", 0x00ff00ff},    {"navy", 0x000080ff},     {"teal", 0x008080ff},     {"olive", 0x808000ff},
        {"maroon", 0x800000ff},  {"darkblue", 0x0000a0ff}, {"lightblue", 0xadd8e6ff}};
    uint32_t number = 0;
    if (!aText.starts_with('#'))
    {
        // Only the text is put in lower case, so the names in the table must be so already. The
        // cast is needed because tolower is undefined for negative characters.
        const auto equals = [](char aLeft, char aRight) { return std::tolower(uint8_t(aLeft)) == aRight; };
        const auto *name = std::ranges::find_if(NAMES, [&](const auto &aName)
                                                { return std::ranges::equal(aText, aName.first, equals); });
        if (name == std::end(NAMES)) return {};
        number = name->second;
    }
    else
    {
        aText.remove_prefix(1);
        const auto [end, error] = std::from_chars(aText.data(), aText.data() + aText.size(), number, 16);
        // Stopping early means a character that is no hex digit. No digits at all, or a number too
        // large for 32 bits, comes back as an error.
        if (error != std::errc() || end != aText.data() + aText.size()) return {};
        // Doubles a hex digit: c is 12, and 12 * 17 is 204, which is cc.
        const auto twice = [&](int aShift) { return (number >> aShift & 15) * 17; };
        switch (aText.size())
        {
        // "#f80" gives ff, 88 and 00, then full alpha: 0xff8800ff. The right side is worked out
        // before number changes, which matters because twice reads number itself.
        case 3: number = twice(8) << 24 | twice(4) << 16 | twice(0) << 8 | 255; break;
        case 4: number = twice(12) << 24 | twice(8) << 16 | twice(4) << 8 | twice(0); break;
        // Moves the three colours up a byte to make room for full alpha.
        case 6: number = number << 8 | 255; break;
        case 8: break;
        default: return {};
        }
    }
    const auto part = [&](int aShift) { return float(number >> aShift & 255) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

bool Same(const Vector2 &aLeft, const Vector2 &aRight) { return Equal(aLeft, aRight); }
bool Same(const Vector3 &aLeft, const Vector3 &aRight) { return Equal(aLeft, aRight); }

Quaternion FromEuler(const Vector3 &aDegrees)
{
    const Vector3 half = glm::radians(aDegrees) * 0.5f;
    const Quaternion x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quaternion y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quaternion z(std::cos(half.z), 0, 0, std::sin(half.z));
    // The rightmost factor turns first: z, then x, then y. ToEuler relies on this very order.
    return y * x * z;
}

Vector3 ToEuler(const Quaternion &aRotation)
{
    // Of half the angles, the sum and the difference of y and z can be read off separately, each with a length that
    // tells x. This stays exact near straight up and down, where usual formulas break down.
    const Quaternion q = glm::normalize(aRotation);
    // With q made as in FromEuler, the first pair is (cos - sin) of half x, times the cosine and
    // sine of half y plus half z. The second is (cos + sin) of half x, times those of half y minus
    // half z.
    const float sumLength = std::hypot(q.w - q.x, q.y + q.z), differenceLength = std::hypot(q.w + q.x, q.y - q.z);
    float sum = std::atan2(q.y + q.z, q.w - q.x), difference = std::atan2(q.y - q.z, q.w + q.x);
    // Straight up or down, y and z turn about the same axis, so all goes to y.
    if (sumLength < 1e-5f) sum = difference;
    // The sum loses its length at x = 90, the difference at x = -90, and its angle would be noise.
    // With both equal, z becomes 0.
    if (differenceLength < 1e-5f) difference = sum;

    // The lengths' angle is half x plus 45 degrees, so doubling it and taking off 90 leaves x: for
    // x = 0 both lengths are 1, the angle is 45, and 2 * 45 - 90 is 0. For y = 90 and z = 0, sum
    // and difference are both 45, which gives 90 and 0 back.
    Vector3 degrees = glm::degrees(Vector3(2 * std::atan2(differenceLength, sumLength) - glm::half_pi<float>(),
                                           sum + difference, sum - difference));
    for (int i = 0; i < 3; ++i)
    {
        // Rounding errors near quarter turns are removed before the range is set, so -90.00003
        // becomes -90 and then 270.
        const float quarter = std::round(degrees[i] / 90) * 90;
        if (std::abs(degrees[i] - quarter) < 1e-4f) degrees[i] = quarter + 0.0f; // no negative zero
        // One step either way is enough, since sum and difference each lie within 180 degrees and
        // together within 360.
        if (degrees[i] < 0) degrees[i] += 360;
        if (degrees[i] >= 360) degrees[i] -= 360;
    }
    return degrees;
}

Quaternion TurnBetween(const Vector3 &aFrom, const Vector3 &aTo)
{
    const float lengths = glm::length(aFrom) * glm::length(aTo);
    if (lengths == 0) return UNTURNED;
    const Vector3 axis = glm::cross(aFrom, aTo);
    const float cosine = glm::dot(aFrom, aTo);
    // Adding lengths to the dot product halves the angle without trigonometry: from x to y, w is 1
    // + 0 and the axis (0, 0, 1), which normalizes to 90 degrees about z. For opposite directions
    // w and axis both vanish, so these go on below.
    if (cosine > 0 || glm::length(axis) > 1e-4f * lengths) return glm::normalize(Quaternion(lengths + cosine, axis));

    // A half turn needs an axis at right angles to from. This takes z without its share along
    // from; if from runs along z, nothing is left of it and UP serves.
    const Vector3 from = glm::normalize(aFrom), upright = Vector3(0, 0, 1) - from * from.z;
    return Quaternion(0, glm::length(upright) > 1e-4f ? glm::normalize(upright) : UP);
}

Quaternion LookAlong(const Vector3 &aForward, const Vector3 &aUp)
{
    const float length = glm::length(aForward);
    if (length < 1e-6f) return UNTURNED;
    const Vector3 forward = aForward / length, right = glm::cross(aUp, forward);
    // Without a sideways direction there is no way to choose right. The limit grows with the
    // length of aUp, and <= rather than < also catches an aUp of zero.
    if (glm::length(right) <= 1e-6f * glm::length(aUp)) return TurnBetween({0, 0, 1}, forward);
    // The columns are where x, y and z end up. Up is made anew from forward and right, so aUp need
    // not be at right angles to aForward.
    return glm::quat_cast(glm::mat3(glm::normalize(right), glm::cross(forward, glm::normalize(right)), forward));
}

Matrix Placement(const Vector3 &aPosition, const Quaternion &aRotation, const Vector3 &aScale)
{
    const glm::mat3 turn(aRotation);
    // Scaling the columns of the turn makes the scale act first, along the thing's own axes, then
    // the turn, then the position.
    return {Vector4(turn[0] * aScale.x, 0), Vector4(turn[1] * aScale.y, 0), Vector4(turn[2] * aScale.z, 0),
            Vector4(aPosition, 1)};
}
}
