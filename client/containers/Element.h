#pragma once

#include "engine/core/Value.h"

#include <functional>
#include <stdexcept>

/// What the containers ask of their elements, whatever these are. Of scripts' values, numbers are equal as numbers: 2
/// and 2.0 are one element.
namespace Quillmark::Generic
{
uint32_t HashOf(const Engine::Value &aElement);
template <class T>
uint32_t HashOf(const T &aElement)
{
    const uint64_t hash = std::hash<T>()(aElement);
    return std::is_integral_v<T> && sizeof(T) <= 4 ? uint32_t(hash) : uint32_t(hash ^ hash >> 32);
}

bool AreEqual(const Engine::Value &aLeft, const Engine::Value &aRight);
template <class T>
bool AreEqual(const T &aLeft, const T &aRight)
{
    return aLeft == aRight;
}

inline std::string TextOf(const Engine::Value &aElement) { return aElement.ToText(); }

/// Throws if the key is null, which only scripts' values can be. An object that has ended is still a key.
template <class T>
void CheckKey(const T &aKey, const char *aName)
{
    if constexpr (std::is_same_v<T, Engine::Value>)
        if (aKey.template If<std::monostate>()) throw std::invalid_argument(std::string(aName) + " must not be null");
}

/// Where an enumeration is. A new one stands before the first element.
struct Cursor
{
    static constexpr int32_t BEFORE = -1, BEHIND = INT32_MAX;

    int32_t Place = BEFORE;
    uint32_t Stamp = 0;

    /// Goes to the next of so many places; false at the end, and ever after.
    bool Step(int32_t aCount)
    {
        if (Place != BEHIND && ++Place < aCount) return true;
        Place = BEHIND;
        return false;
    }
};
}
