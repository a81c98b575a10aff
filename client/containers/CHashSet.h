#pragma once

#include "client/containers/HashTable.h"

#include "engine/core/Delegate.h"

namespace Quillmark::Generic
{
/// Each element once, null too. What the comparer calls equal counts as one only if the hashes agree as well.
template <class T>
class CHashSet
{
public:
    using Element = T;
    /// Asked with the element in the set first.
    using Comparer = Engine::Delegate<bool(const T &, const T &)>;

    explicit CHashSet(const Comparer &aComp = {}) : mCompare(aComp) {}

    int32_t Count() const { return mTable.Count(); }
    bool Contains(const T &aItem) const { return Find(HashOf(aItem), aItem) != mTable.NONE; }
    /// False if it is there already.
    bool Add(const T &aItem)
    {
        const uint32_t hash = HashOf(aItem);
        if (Find(hash, aItem) != mTable.NONE) return false;
        mTable.Add(hash, aItem);
        return true;
    }
    bool Remove(const T &aItem) { return mTable.Remove(Find(HashOf(aItem), aItem)); }
    void Clear() { mTable.Clear(); }

    /// The next element of an enumeration. Throws if the set has changed since the first one.
    bool Next(Cursor &aCursor, T &aItem) const { return mTable.Next(aCursor, aItem, "HashSet"); }

    std::string ToString() const { return "[CHashSet: Count=" + std::to_string(Count()) + "]"; }

private:
    int32_t Find(uint32_t aHash, const T &aItem) const
    {
        return mTable.Find(aHash, [&](const T &aOther)
                           { return mCompare ? mCompare(aOther, aItem) : AreEqual(aOther, aItem); });
    }

    HashTable<T> mTable;
    Comparer mCompare;
};

using CHashSet_Int32 = CHashSet<int32_t>;
using CHashSet_Int64 = CHashSet<int64_t>;
}
