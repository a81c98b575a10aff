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

EMemberKind KindOf(const Engine::Type &aType) { return EMemberKind(std::ranges::find(TYPES, &aType) - TYPES.begin()); }

const Engine::Type &TypeOf(EMemberKind aKind) { return *TYPES.at(size_t(aKind)); }

void *AddressOf(MemberValue &aValue)
{
    return std::visit([](auto &aHeld) { return static_cast<void *>(&aHeld); }, aValue);
}

MemberValue NewValue(EMemberKind aKind)
{
    const auto make = [&]<size_t... I>(std::index_sequence<I...>)
    {
        static constexpr MemberValue (*MAKERS[])() = {[] { return MemberValue(std::in_place_index<I>); }...};
        return MAKERS[size_t(aKind)]();
    };
    return make(std::make_index_sequence<size_t(EMemberKind::OTHER)>());
}
}
