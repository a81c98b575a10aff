#pragma once

#include "client/containers/Element.h"

#include "engine/core/Delegate.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Generic
{
/// A list that is lenient about places: what is inserted outside comes last, and what is removed there isn't missed.
template <class T>
class CList
{
public:
    using Element = T;
    /// Asked with the element in the list first.
    using Comparer = Engine::Delegate<bool(const T &, const T &)>;
    /// Negative, zero or positive, as the first is to come before, beside or after the second.
    using Order = Engine::Delegate<double(const T &, const T &)>;

    explicit CList(const Comparer &aComp = {}) : mCompare(aComp) {}
    explicit CList(const std::vector<T> &aCollection) { AddRange(aCollection); }

    static bool IsNilOrEmpty(const CList *aList) { return !aList || aList->Count() == 0; }

    int32_t Count() const { return mCount; }
    bool IsReadOnly() const { return false; }

    /// The element at a place, from 0. Room that the list has taken for later elements can be read and written too;
    /// beyond it, this throws.
    const T &Item(int32_t aIndex) const { return mBuffer[Checked(aIndex)]; }
    void Item(int32_t aIndex, T aValue) { mBuffer[Checked(aIndex)] = std::move(aValue); }

    void Add(T aItem)
    {
        if (mCount == int32_t(mBuffer.size())) mBuffer.resize(std::max<size_t>(mBuffer.size() * 2 + 1, 3));
        mBuffer[size_t(mCount++)] = std::move(aItem);
    }
    void AddRange(const std::vector<T> &aCollection)
    {
        for (const T &item : aCollection) Add(item);
    }
    void Insert(int32_t aIndex, T aItem)
    {
        Add(std::move(aItem));
        if (aIndex >= 0 && aIndex < mCount) std::rotate(At(aIndex), At(mCount - 1), At(mCount));
    }

    /// The first equal element's place, or -1.
    int32_t IndexOf(const T &aItem) const
    {
        for (int32_t i = 0; i < mCount; ++i)
            if (const T &item = mBuffer[size_t(i)]; mCompare ? mCompare(item, aItem) : AreEqual(item, aItem)) return i;
        return -1;
    }
    bool Contains(const T &aItem) const { return IndexOf(aItem) >= 0; }

    bool Remove(const T &aItem)
    {
        const int32_t index = IndexOf(aItem);
        RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int32_t aIndex)
    {
        if (aIndex < 0 || aIndex >= mCount) return;
        std::move(At(aIndex + 1), At(mCount), At(aIndex));
        mBuffer[size_t(--mCount)] = T();
    }

    /// Keeps the room for later elements; `Release` gives it up.
    void Clear()
    {
        std::fill(At(0), At(mCount), T());
        mCount = 0;
    }
    void Release()
    {
        mBuffer = std::vector<T>(); // `{}` would keep the memory
        mCount = 0;
    }

    std::vector<T> ToArray() const { return std::vector<T>(mBuffer.begin(), mBuffer.begin() + mCount); }
    /// Writes the elements over the array's from that place on. Throws at the first place that the array doesn't have.
    void CopyTo(std::vector<T> &aArray, int32_t aArrayIndex) const
    {
        for (int32_t i = 0; i < mCount; ++i) aArray.at(size_t(aArrayIndex + i)) = mBuffer[size_t(i)];
    }
    /// A list of the same elements, without the comparer.
    CList Clone() const
    {
        CList clone(*this);
        clone.mCompare = {};
        return clone;
    }

    /// Equal elements may change places. The list stays as it was if the comparer throws.
    void Sort(const Order &aComparer)
    {
        if (mCount < 2) return;
        if (!aComparer) throw std::invalid_argument("a list can't be sorted without a comparer");
        std::vector<T> sorted = ToArray();
        const auto isBefore = [&](const T &aLeft, const T &aRight) { return aComparer(aLeft, aRight) < 0; };
        std::ranges::make_heap(sorted, isBefore); // unlike other ways, safe with comparers that contradict themselves
        std::ranges::sort_heap(sorted, isBefore);
        Clear();
        AddRange(sorted);
    }

    /// The next element of an enumeration, as the list is by then.
    bool Next(Cursor &aCursor, T &aItem) const
    {
        if (!aCursor.Step(mCount)) return false;
        aItem = mBuffer[size_t(aCursor.Place)];
        return true;
    }

    std::string ToString() const { return "[CList: Count=" + std::to_string(mCount) + ", IsReadOnly=False]"; }

private:
    auto At(int32_t aIndex) { return mBuffer.begin() + aIndex; }
    size_t Checked(int32_t aIndex) const
    {
        if (aIndex >= 0 && size_t(aIndex) < mBuffer.size()) return size_t(aIndex);
        throw std::out_of_range("the list has no place " + std::to_string(aIndex));
    }

    std::vector<T> mBuffer; // may be longer than the list
    int32_t mCount = 0;
    Comparer mCompare;
};
}
