#pragma once

#include "engine/core/Object.h"

#include <typeinfo>
#include <unordered_map>

namespace Engine
{
/// The object as one of those interfaces that some classes implement, or none. For whoever asks many objects of a few
/// classes, again and again: each class is asked once, where a `dynamic_cast` looks through all its bases each time.
template <class I>
I *InterfaceOf(Object &aObject)
{
    auto *object = reinterpret_cast<std::byte *>(&aObject);
    static std::unordered_map<const std::type_info *, ptrdiff_t> places; // within its objects; 0 for none
    const auto [place, isNew] = places.try_emplace(&typeid(aObject));
    if (I *found = isNew ? dynamic_cast<I *>(&aObject) : nullptr)
        place->second = reinterpret_cast<std::byte *>(found) - object;
    return place->second ? reinterpret_cast<I *>(object + place->second) : nullptr;
}
}
