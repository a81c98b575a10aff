// For callers that name `Common::ObjectPool`; others want `client/core/ObjectPool.h`.
#pragma once

#include "client/containers/CQueue.h"
#include "client/core/PoolMark.h"

#include <memory>

namespace Quillmark::Common
{
/// What `ObjectPool` can hold.
class IObjectPoolable : public Pool::PoolMark
{
public:
    virtual ~IObjectPoolable() = default;
    /// When it is handed back: time to let go of whatever it holds.
    virtual void OnDeathToPool() = 0;
};

/// Idle objects of one class. Main thread only.
template <class T>
class ObjectPool
{
public:
    /// The object that has waited longest, or a new one.
    std::shared_ptr<T> New()
    {
        std::shared_ptr<T> object = mObjPools.Count() ? mObjPools.Dequeue() : std::make_shared<T>();
        object->Wake();
        return object;
    }
    void Delete(const std::shared_ptr<T> &aObj)
    {
        if (aObj->Rest([&] { aObj->OnDeathToPool(); })) mObjPools.Enqueue(aObj);
    }
    /// Lets all idle objects go.
    void RecoveryAll() { mObjPools.Clear(); }

private:
    Generic::CQueue<std::shared_ptr<T>> mObjPools;
};
}
