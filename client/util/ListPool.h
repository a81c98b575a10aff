#pragma once

#include "client/util/ObjectPool.h"
#include "client/util/containers/CList.h"

#include <mutex>

namespace Quillmark::Pool
{
/// Empty lists that have their room already. From any thread.
template <class T>
class ListPool
{
public:
    using List = Generic::CList<T>;

    static std::unique_ptr<List> Get()
    {
        std::lock_guard lock(sMutex);
        return sPool.Get();
    }
    static void Release(std::unique_ptr<List> aToRelease)
    {
        if (aToRelease) aToRelease->Clear(); // outside the lock: an element's end may come back here
        std::lock_guard lock(sMutex);
        sPool.Release(std::move(aToRelease));
    }

private:
    static inline std::mutex sMutex;
    static inline ObjectPool<List> sPool;
};
}
