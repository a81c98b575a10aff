#pragma once

#include "client/containers/HashTable.h"

#include "engine/core/Delegate.h"

namespace Quillmark::Generic
{
template <class K, class V>
struct CDictionaryEntry
{
    K key{};
    V value{};

    std::string ToString() const { return "[" + TextOf(key) + ", " + TextOf(value) + "]"; }
};

/// From keys to values. What the comparer calls equal counts as one key only if the hashes agree as well. A null key is
/// an error.
template <class K, class V>
class CDictionary
{
public:
    using Element = CDictionaryEntry<K, V>;
    /// Asked with the key in the dictionary first.
    using Comparer = Engine::Delegate<bool(const K &, const K &)>;

    explicit CDictionary(const Comparer &aKeyCompare = {}) : mCompare(aKeyCompare) {}

    int32_t Count() const { return mTable.Count(); }
    bool ContainsKey(const K &aKey) const { return Find(aKey) != mTable.NONE; }
    bool ContainsValue(const V &aValue) const
    {
        return mTable.Any([&](const Element &aEntry) { return AreEqual(aValue, aEntry.value); });
    }

    /// Throws if the key is not there.
    const V &Item(const K &aKey) const
    {
        if (const V *value = TryGet(aKey)) return *value;
        throw std::out_of_range("the dictionary has no key \"" + TextOf(aKey) + "\"");
    }
    /// The value, or none. It stays where it is until the next key comes or goes.
    const V *TryGet(const K &aKey) const
    {
        const int32_t slot = Find(aKey);
        return slot == mTable.NONE ? nullptr : &mTable[slot].value;
    }
    /// Gives the key's value, or a neutral one if the key is not there.
    bool TryGetValue(const K &aKey, V &aValue) const
    {
        const V *value = TryGet(aKey);
        aValue = value ? *value : V();
        return value;
    }

    /// Adds the key, or replaces its value.
    void Item(const K &aKey, V aValue)
    {
        const uint32_t hash = Hash(aKey);
        const int32_t slot = Find(hash, aKey);
        if (slot == mTable.NONE) return mTable.Add(hash, {aKey, std::move(aValue)});
        mTable[slot].value = std::move(aValue);
        mTable.MoveToFront(slot);
    }
    /// Throws if the key is there already.
    void Add(const K &aKey, V aValue)
    {
        const uint32_t hash = Hash(aKey);
        if (Find(hash, aKey) != mTable.NONE)
            throw std::invalid_argument("An element with the same key already exists in the dictionary.");
        mTable.Add(hash, {aKey, std::move(aValue)});
    }
    bool Remove(const K &aKey) { return mTable.Remove(Find(aKey)); }
    void Clear() { mTable.Clear(); }

    /// The next entry of an enumeration. Throws if the dictionary has changed since the first one.
    bool Next(Cursor &aCursor, Element &aEntry) const { return mTable.Next(aCursor, aEntry, "Dictionary"); }

private:
    static uint32_t Hash(const K &aKey)
    {
        CheckKey(aKey, "key");
        return HashOf(aKey);
    }
    int32_t Find(uint32_t aHash, const K &aKey) const
    {
        return mTable.Find(aHash, [&](const Element &aEntry)
                           { return mCompare ? mCompare(aEntry.key, aKey) : AreEqual(aEntry.key, aKey); });
    }
    int32_t Find(const K &aKey) const { return Find(Hash(aKey), aKey); }

    HashTable<Element> mTable;
    Comparer mCompare;
};
}
