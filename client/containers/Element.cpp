/*
 * Hashes and compares scripts' values for the hash containers, which look for an equal item only
 * among those with the same hash. Numbers of different types are therefore brought to one form on
 * both sides, and boxed things are hashed by identity, by address or by their fields, depending on
 * their type.
 */
#include "client/containers/Element.h"

#include "engine/core/AsText.h"
#include "engine/lua/LuaTable.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Generic
{
namespace
{
bool IsNumber(const Value &aValue)
{
    return aValue.If<int32_t>() || aValue.If<double>() || aValue.If<int64_t>() || aValue.If<float>();
}

uint32_t HashOfNumber(double aNumber)
{
    // The bound keeps the cast to `int64_t` defined; NaN and the infinities fail it and are hashed
    // as doubles. So 2.0 gets the hash of the integer 2, while 2.5 keeps its fraction.
    const bool isWhole = std::abs(aNumber) < 0x1p63 && aNumber == std::floor(aNumber);
    return isWhole ? HashOf(int64_t(aNumber)) : HashOf<double>(aNumber);
}

uint32_t HashOfBoxed(const Boxed &aBoxed)
{
    const void *thing = aBoxed.Data.get();
    if (aBoxed.Type == &ClassOf<LuaTable>())
    {
        // The identity is hashed, not the wrapper's address, so that wrappers with the same
        // identity share a hash.
        const auto &reference = static_cast<const LuaTable *>(thing)->Reference();
        return HashOf(reference ? reference->Identity() : nullptr);
    }
    if (aBoxed.Type == &ClassOf<LuaReference>()) return HashOf(static_cast<const LuaReference *>(thing)->Identity());
    if (aBoxed.Type == &ClassOf<LuaFunction>())
        return HashOf(static_cast<const LuaFunction *>(thing)->Reference()->Identity());
    if (!aBoxed.Type->Equal) return HashOf(thing);

    uint32_t hash = 0; // equal vectors, colours and the like are different things with the same fields
    // Order counts: field hashes 3 and 5 give 3 * 31 + 5 = 98, but 5 and 3 give 158.
    for (const Member &field : aBoxed.Type->Members)
        if (field.Kind == EMember::FIELD)
            hash = hash * 31 + HashOf(Value::From(*field.Type, static_cast<const std::byte *>(thing) + field.Offset));
    return hash;
}
}

uint32_t HashOf(const Value &aElement)
{
    return std::visit(
        [](const auto &aContent) -> uint32_t
        {
            using T = std::decay_t<decltype(aContent)>;
            if constexpr (std::is_same_v<T, std::monostate>) return 0;
            else if constexpr (std::is_floating_point_v<T>) return HashOfNumber(aContent);
            else if constexpr (std::is_integral_v<T>) return HashOf(int64_t(aContent));
            else if constexpr (std::is_same_v<T, Bytes>) return HashOf(AsText(aContent));
            else if constexpr (std::is_same_v<T, Boxed>) return HashOfBoxed(aContent);
            else return HashOf<T>(aContent);
        },
        aElement.Inside());
}

bool AreEqual(const Value &aLeft, const Value &aRight)
{
    // Across types only numbers can match: an integer 2 and a double 2.0 are both compared as 2.0.
    if (aLeft.Inside().index() == aRight.Inside().index()) return aLeft == aRight;
    return IsNumber(aLeft) && IsNumber(aRight) && aLeft.ToDouble() == aRight.ToDouble();
}
}
