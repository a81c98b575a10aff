#pragma once

#include "client/containers/Element.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Generic
{
/// The first element in is the first one out.
template <class T>
class CQueue
{
public:
    using Element = T;

    CQueue() = default;
    explicit CQueue(std::vector<T> aCollection) : mRing(std::move(aCollection)), mCount(int32_t(mRing.size())) {}

    int32_t Count() const { return mCount; }
    void Enqueue(T aItem)
    {
        if (mCount == int32_t(mRing.size())) Grow();
        mRing[Place(mCount++)] = std::move(aItem);
    }
    /// A neutral value if the queue is empty.
    T Dequeue()
    {
        if (mCount == 0) return T();
        T item = std::exchange(mRing[mHead], T());
        mHead = Place(1);
        --mCount;
        return item;
    }
    /// A neutral value if the queue is empty.
    T Peek() const { return mCount ? mRing[mHead] : T(); }
    bool Contains(const T &aItem) const
    {
        for (int32_t i = 0; i < mCount; ++i)
            if (AreEqual(mRing[Place(i)], aItem)) return true;
        return false;
    }
    /// Keeps the room for later elements.
    void Clear()
    {
        std::ranges::fill(mRing, T());
        mHead = 0;
        mCount = 0;
    }

    /// The next element of an enumeration from the head on, as the queue is by then.
    bool Next(Cursor &aCursor, T &aItem) const
    {
        if (!aCursor.Step(mCount)) return false;
        aItem = mRing[Place(aCursor.Place)];
        return true;
    }

protected:
    size_t Place(int32_t aIndex) const { return (mHead + size_t(aIndex)) % mRing.size(); }

    std::vector<T> mRing;
    size_t mHead = 0;
    int32_t mCount = 0;

private:
    void Grow()
    {
        std::rotate(mRing.begin(), mRing.begin() + std::ptrdiff_t(mHead), mRing.end());
        mHead = 0;
        mRing.resize(std::max<size_t>(mRing.size() * 2 + 1, 3));
    }
};
}
