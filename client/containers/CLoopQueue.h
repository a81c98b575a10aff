#pragma once

#include "client/containers/CQueue.h"

namespace Quillmark::Generic
{
/// A queue whose elements can be read where they wait.
template <class T>
class CLoopQueue : public CQueue<T>
{
public:
    using CQueue<T>::CQueue;

    /// An element counted from the head, which is 0. Throws if there is none.
    const T &Item(int32_t aIndex) const
    {
        if (aIndex >= 0 && aIndex < this->mCount) return this->mRing[this->Place(aIndex)];
        throw std::out_of_range("the queue has no element " + std::to_string(aIndex));
    }
};
}
