#pragma once

#include <cstdint>
#include <list>
#include <utility>

namespace Quillmark::Generic
{
/// A queue with a cursor that walks it from the first element to the last. Nodes that are set free serve all lists of
/// the same kind. Main thread only.
template <class T>
class RingLinkedList
{
public:
    RingLinkedList() = default;
    RingLinkedList(const RingLinkedList &) = delete;
    RingLinkedList &operator=(const RingLinkedList &) = delete;

    void Push(T aData)
    {
        if (sSpare.empty()) return mNodes.push_back(std::move(aData));
        sSpare.front() = std::move(aData);
        mNodes.splice(mNodes.end(), sSpare, sSpare.begin());
    }
    /// The first element, or a neutral value if there is none. A cursor there goes back to the beginning.
    T Pop()
    {
        if (mNodes.empty()) return T();
        if (mHasCursor && mCursor == mNodes.begin()) mHasCursor = false;
        T data = std::exchange(mNodes.front(), T());
        sSpare.splice(sSpare.end(), mNodes, mNodes.begin());
        return data;
    }
    int32_t Count() const { return int32_t(mNodes.size()); }

    void BeginEnumerator() { mHasCursor = false; }
    /// Goes to the next element and gives it. At the end, a neutral value; the cursor stays at the last element.
    T NextEnumerator()
    {
        const auto next = mHasCursor ? std::next(mCursor) : mNodes.begin();
        if (next == mNodes.end()) return T();
        mCursor = next;
        mHasCursor = true;
        return *mCursor;
    }
    /// The element at the cursor; a neutral value if it has not begun.
    T Peek() const { return mHasCursor ? *mCursor : T(); }

private:
    static inline std::list<T> sSpare;

    std::list<T> mNodes;
    typename std::list<T>::iterator mCursor;
    bool mHasCursor = false;
};
}
