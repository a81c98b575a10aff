#pragma once

#include "engine/core/TypeOf.h"

#include <algorithm>
#include <atomic>

namespace Engine
{
/// The name of a shader's property as a number, which is looked up once and then compared quickly. It stays the same as
/// long as the program runs.
class PropertyName
{
public:
    PropertyName(std::string_view aText);
    PropertyName(const char *aText) : PropertyName(std::string_view(aText)) {}
    PropertyName(const std::string &aText) : PropertyName(std::string_view(aText)) {}

    int32_t Number() const { return mNumber; }
    const std::string &Text() const;

    friend auto operator<=>(const PropertyName &, const PropertyName &) = default;

private:
    int32_t mNumber;
};

/// Of all property maps; shaders are read on any thread.
inline constinit std::atomic<uint64_t> lastPropertyVersion = 0;

/// Values by the names of properties. Templates and scripts see a map with texts as keys.
template <class T>
class PropertyMap
{
public:
    using mapped_type = T;
    using Entry = std::pair<PropertyName, T>;

    PropertyMap() = default;
    PropertyMap(const PropertyMap &) = default;
    PropertyMap &operator=(const PropertyMap &aOther)
    {
        mEntries = aOther.mEntries;
        Change();
        return *this;
    }

    /// Adds it if it isn't there. Write to it before anything is drawn.
    T &operator[](PropertyName aName)
    {
        Change();
        const auto place = PlaceOf(aName);
        if (place != mEntries.end() && place->first == aName) return place->second;
        return mEntries.insert(place, {aName, T{}})->second;
    }
    /// The same, but all that goes by it stays as it is if that was its value before. True for another one.
    bool Set(PropertyName aName, const T &aValue)
    {
        const T *known = Find(aName);
        if (known && *known == aValue) return false;
        (*this)[aName] = aValue;
        return true;
    }
    const T *Find(PropertyName aName) const
    {
        const auto place = const_cast<PropertyMap *>(this)->PlaceOf(aName);
        return place != mEntries.end() && place->first == aName ? &place->second : nullptr;
    }
    bool Erase(PropertyName aName)
    {
        Change();
        return std::erase_if(mEntries, [&](const Entry &aEntry) { return aEntry.first == aName; }) > 0;
    }
    /// In an order that stays the same as long as the program runs.
    const std::vector<Entry> &Entries() const { return mEntries; }

    /// Higher than that of any map whenever this one may have changed. One that begins as a copy has the same.
    uint64_t Version() const { return mVersion; }

private:
    void Change() { mVersion = ++lastPropertyVersion; }
    auto PlaceOf(PropertyName aName)
    {
        return std::ranges::lower_bound(mEntries, aName, {}, [](const Entry &aEntry) { return aEntry.first; });
    }

    std::vector<Entry> mEntries; // by name
    uint64_t mVersion = 0;
};

template <class T>
inline constexpr const Type *CONTAINER<PropertyMap<T>> = &theType<PropertyMap<T>>;
template <class T>
inline constexpr bool IS_VALUE<PropertyMap<T>> = true;

template <class T>
struct TypeMaker<PropertyMap<T>>
{
    using Map = PropertyMap<T>;
    static const std::string &Text(const void *aKey) { return *static_cast<const std::string *>(aKey); }

    static constexpr MapOperations OPERATIONS{
        [](const void *aMap) { return static_cast<const Map *>(aMap)->Entries().size(); },
        [](void *aMap, const void *aKey, bool aAdd) -> void *
        {
            Map &map = *static_cast<Map *>(aMap);
            return aAdd || map.Find(Text(aKey)) ? &map[Text(aKey)] : nullptr;
        },
        [](void *aMap, const void *aKey) { return static_cast<Map *>(aMap)->Erase(Text(aKey)); },
        [](const void *aMap, const void *aKey, void **aItem) -> const void *
        {
            const auto &entries = static_cast<const Map *>(aMap)->Entries();
            const auto next = !aKey
                                  ? entries.begin()
                                  : std::ranges::upper_bound(entries, PropertyName(Text(aKey)), {}, &Map::Entry::first);
            if (next == entries.end()) return nullptr;
            *aItem = const_cast<T *>(&next->second);
            return &next->first.Text();
        }};

    static constexpr Type Make()
    {
        Type type = Living<Map>(EKind::MAP);
        type.Element = &theClass<Map>;
        type.Key = &theType<std::string>;
        type.Item = &theType<T>;
        type.Operations = &OPERATIONS;
        return type;
    }
};
}
