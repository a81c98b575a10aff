#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>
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

/// Which of its kinds a `MemberValue` is, in their order there.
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
    OTHER, // any type that no column can hold
};

/// 0 for one value, 1 for an array, 2 for rows.
constexpr int32_t DimensionOf(EMemberKind aKind) { return int32_t(aKind) % 3; }
constexpr EMemberKind ElementOf(EMemberKind aKind) { return EMemberKind(int32_t(aKind) - DimensionOf(aKind)); }

/// OTHER if it is none of the nine.
EMemberKind KindOf(const Engine::Type &aType);
/// The type of a kind's values. OTHER has none.
const Engine::Type &TypeOf(EMemberKind aKind);

/// Calls the function with the `std::type_identity` of what the nine kinds hold.
template <class F>
decltype(auto) WithKind(EMemberKind aKind, F &&aFunction)
{
    const auto call = [&]<size_t I>(std::integral_constant<size_t, I>) -> decltype(auto)
    { return aFunction(std::type_identity<std::variant_alternative_t<I, MemberValue>>()); };
    switch (int32_t(aKind))
    {
    case 0: return call(std::integral_constant<size_t, 0>());
    case 1: return call(std::integral_constant<size_t, 1>());
    case 2: return call(std::integral_constant<size_t, 2>());
    case 3: return call(std::integral_constant<size_t, 3>());
    case 4: return call(std::integral_constant<size_t, 4>());
    case 5: return call(std::integral_constant<size_t, 5>());
    case 6: return call(std::integral_constant<size_t, 6>());
    case 7: return call(std::integral_constant<size_t, 7>());
    case 8: return call(std::integral_constant<size_t, 8>());
    default: throw std::invalid_argument("a member of another kind has no such value");
    }
}

/// The neutral value of a kind: 0, or empty.
inline MemberValue NewValue(EMemberKind aKind)
{
    return WithKind(aKind, []<class T>(std::type_identity<T>) { return MemberValue(T()); });
}

/// Where the number, text or list inside the value lies.
inline void *AddressOf(MemberValue &aValue)
{
    return std::visit([](auto &aHeld) -> void * { return &aHeld; }, aValue);
}

/// A value of one of the nine kinds, wherever it lies.
struct MemberView
{
    EMemberKind Kind;
    const void *Value;

    MemberView(EMemberKind aKind, const void *aValue) : Kind(aKind), Value(aValue) {}
    explicit MemberView(const MemberValue &aValue)
        : MemberView(EMemberKind(aValue.index()), AddressOf(const_cast<MemberValue &>(aValue)))
    {
    }

    /// Calls the function with the value as what it is.
    template <class F>
    decltype(auto) Visit(F &&aFunction) const
    {
        return WithKind(Kind,
                        [&]<class T>(std::type_identity<T>) -> decltype(auto)
                        { return aFunction(*static_cast<const T *>(Value)); });
    }
};
}
