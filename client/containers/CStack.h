#pragma once

#include "client/containers/Element.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Generic
{
/// The last element in is the first one out.
template <class T>
class CStack
{
public:
    using Element = T;

    CStack() = default;
    explicit CStack(std::vector<T> aCollection) : mItems(std::move(aCollection)) {}

    int32_t Count() const { return int32_t(mItems.size()); }
    void Push(T aItem) { mItems.push_back(std::move(aItem)); }
    /// A neutral value if the stack is empty.
    T Pop()
    {
        if (mItems.empty()) return T();
        T item = std::move(mItems.back());
        mItems.pop_back();
        return item;
    }
    /// Throws if the stack is empty.
    const T &Peek() const
    {
        if (mItems.empty()) throw std::out_of_range("the stack is empty");
        return mItems.back();
    }
    bool Contains(const T &aItem) const
    {
        return std::ranges::any_of(mItems, [&](const T &aOther) { return AreEqual(aOther, aItem); });
    }
    void Clear() { mItems.clear(); }

    /// The next element of an enumeration from the bottom up, as the stack is by then.
    bool Next(Cursor &aCursor, T &aItem) const
    {
        if (!aCursor.Step(Count())) return false;
        aItem = mItems[size_t(aCursor.Place)];
        return true;
    }

private:
    std::vector<T> mItems;
};
}
