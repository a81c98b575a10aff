#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace Engine
{
struct Type;
}

namespace Quillmark::Framework::Config
{
template <class T>
using Rows = std::vector<std::vector<T>>;

/// What a member of a record can hold so that tables and CSV files can keep it. Rows are all of the same length.
using MemberValue = std::variant<int32_t, std::vector<int32_t>, Rows<int32_t>, float, std::vector<float>, Rows<float>,
                                 std::string, std::vector<std::string>, Rows<std::string>>;

/// Which of these it is, in their order.
enum class EMemberKind : int32_t
{
    INT,
    INT_ARRAY,
    INT_ROWS,
    FLOAT,
    FLOAT_ARRAY,
    FLOAT_ROWS,
    STRING,
    STRING_ARRAY,
    STRING_ROWS,
    OTHER, // none of them
};

/// 0 for one value, 1 for an array, 2 for rows.
constexpr int32_t DimensionOf(EMemberKind aKind) { return int32_t(aKind) % 3; }
constexpr EMemberKind ElementOf(EMemberKind aKind) { return EMemberKind(int32_t(aKind) - DimensionOf(aKind)); }

/// OTHER if it is none of the nine.
EMemberKind KindOf(const Engine::Type &aType);
/// Not of OTHER.
const Engine::Type &TypeOf(EMemberKind aKind);

/// Nothing of that kind: 0, or empty.
MemberValue NewValue(EMemberKind aKind);
/// Of the number, text or list inside.
void *AddressOf(MemberValue &aValue);

/// A value of one of the nine kinds, wherever it lies.
struct MemberView
{
    EMemberKind Kind;
    const void *Value;

    MemberView(EMemberKind aKind, const void *aValue) : Kind(aKind), Value(aValue) {}
    explicit MemberView(const MemberValue &aValue)
        : Kind(EMemberKind(aValue.index())),
          Value(std::visit([](const auto &aHeld) { return static_cast<const void *>(&aHeld); }, aValue))
    {
    }

    /// Calls the function with the value as what it is.
    template <class F>
    decltype(auto) Visit(F &&aFunction) const
    {
        const auto as = [&]<size_t Kind>(std::integral_constant<size_t, Kind>) -> decltype(auto)
        { return aFunction(*static_cast<const std::variant_alternative_t<Kind, MemberValue> *>(Value)); };
        switch (int32_t(Kind))
        {
        case 0: return as(std::integral_constant<size_t, 0>());
        case 1: return as(std::integral_constant<size_t, 1>());
        case 2: return as(std::integral_constant<size_t, 2>());
        case 3: return as(std::integral_constant<size_t, 3>());
        case 4: return as(std::integral_constant<size_t, 4>());
        case 5: return as(std::integral_constant<size_t, 5>());
        case 6: return as(std::integral_constant<size_t, 6>());
        case 7: return as(std::integral_constant<size_t, 7>());
        default: return as(std::integral_constant<size_t, 8>());
        }
    }
};
}
