#pragma once

#include "client/containers/HashTable.h"

namespace Quillmark::Generic
{
template <class K1, class K2, class V>
struct C2KeyDictionaryEntry
{
    K1 key1{};
    K2 key2{};
    V value{};

    std::string ToString() const { return "[" + TextOf(key1) + ", " + TextOf(key2) + ", " + TextOf(value) + "]"; }
};

/// From pairs of keys, such as a row and a column, to values. A null key is an error.
template <class K1, class K2, class V>
class C2KeyDictionary
{
public:
    using Element = C2KeyDictionaryEntry<K1, K2, V>;

    int32_t Count() const { return mTable.Count(); }
    bool ContainsKey(const K1 &aKey1, const K2 &aKey2) const { return Find(aKey1, aKey2) != mTable.NONE; }
    bool ContainsValue(const V &aValue) const
    {
        return mTable.Any([&](const Element &aEntry) { return AreEqual(aValue, aEntry.value); });
    }
    /// Gives the pair's value, or a neutral one if the pair is not there.
    bool TryGetValue(const K1 &aKey1, const K2 &aKey2, V &aValue) const
    {
        const int32_t slot = Find(aKey1, aKey2);
        aValue = slot == mTable.NONE ? V() : mTable[slot].value;
        return slot != mTable.NONE;
    }

    /// Adds the pair, or replaces its value; enumerations go on after the latter.
    void Add(const K1 &aKey1, const K2 &aKey2, V aValue)
    {
        const int32_t slot = Find(aKey1, aKey2);
        if (slot == mTable.NONE) mTable.Add(Hash(aKey1, aKey2), {aKey1, aKey2, std::move(aValue)});
        else mTable[slot].value = std::move(aValue);
    }
    bool Remove(const K1 &aKey1, const K2 &aKey2) { return mTable.Remove(Find(aKey1, aKey2)); }
    void Clear() { mTable.Clear(); }

    /// The next entry of an enumeration. Throws if the dictionary has changed since the first one.
    bool Next(Cursor &aCursor, Element &aEntry) const { return mTable.Next(aCursor, aEntry, "Dictionary"); }

private:
    static uint32_t Hash(const K1 &aKey1, const K2 &aKey2) { return HashOf(aKey1) * 0x9E3779B1 + HashOf(aKey2); }

    int32_t Find(const K1 &aKey1, const K2 &aKey2) const
    {
        CheckKey(aKey1, "key1");
        CheckKey(aKey2, "key2");
        return mTable.Find(Hash(aKey1, aKey2), [&](const Element &aEntry)
                           { return AreEqual(aEntry.key1, aKey1) && AreEqual(aEntry.key2, aKey2); });
    }

    HashTable<Element> mTable;
};
}
