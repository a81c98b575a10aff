#pragma once

#include "client/core/ObjectPool.h"
#include "client/core/PoolMark.h"
#include "engine/core/Value.h"

namespace Quillmark::Pool
{
/// What `TypedPool` can hold. The state is whatever the caller wants to hand over, or nothing.
class IPoolObject : public PoolMark
{
public:
    virtual ~IPoolObject() = default;

    /// Is called when the object leaves the pool.
    virtual void OnCreate(const Engine::Value &aState) = 0;
    /// Is called when the object comes back to the pool: time to let go of whatever it holds.
    virtual void OnRecycle(const Engine::Value &aState) = 0;
    /// Gives itself back to its pool.
    virtual void Recycle(const Engine::Value &aState) = 0;
};

/// The idle objects of one class, one pool for the whole client. From any thread.
template <class T>
class TypedPool
{
public:
    /// The object that came back last, or a new one.
    static std::shared_ptr<T> Create(const Engine::Value &aState = {})
    {
        std::shared_ptr<T> object = sIdle.New();
        object->Wake();
        object->OnCreate(aState);
        return object;
    }

    static void Recycle(const std::shared_ptr<T> &aObject, const Engine::Value &aState = {})
    {
        if (aObject->Rest([&] { aObject->OnRecycle(aState); })) sIdle.Restore(aObject);
    }

private:
    static inline Framework::Core::ObjectPool<T, std::shared_ptr<T>> sIdle;
};
}
