/*
 * Turns a type into its kind and back through one array of types, taken from the alternatives of
 * MemberValue so that both keep the same order.
 */
#include "client/config/tables/MemberValue.h"

#include "engine/core/TypeOf.h"

#include <algorithm>
#include <array>

namespace Quillmark::Framework::Config
{
namespace
{
template <class... T>
constexpr std::array<const Engine::Type *, sizeof...(T)> TypesOf(const std::variant<T...> *)
{
    return {&Engine::TypeOf<T>()...};
}
constexpr auto TYPES = TypesOf(static_cast<const MemberValue *>(nullptr));
static_assert(TYPES.size() == size_t(EMemberKind::OTHER));
}

// A type that isn't found gives the index 9, which is OTHER.
EMemberKind KindOf(const Engine::Type &aType) { return EMemberKind(std::ranges::find(TYPES, &aType) - TYPES.begin()); }

const Engine::Type &TypeOf(EMemberKind aKind) { return *TYPES.at(size_t(aKind)); }
}
