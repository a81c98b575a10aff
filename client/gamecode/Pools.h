#pragma once

#include "client/containers/CList.h"
#include "client/core/ObjectPool.h"
#include "engine/core/Console.h"

namespace Quillmark::Pool
{
/// Idle objects of any class, with actions for every one that is handed out, and for every one that comes back. Whoever
/// gets one owns it, so that it can be given back only once.
template <class T>
class ObjectPool
{
public:
    using Action = std::function<void(T &)>;

    explicit ObjectPool(Action aActionOnGet = {}, Action aActionOnRelease = {})
        : mIdle(std::move(aActionOnRelease)), mActionOnGet(std::move(aActionOnGet))
    {
    }

    /// The object that came back last, or a new one.
    std::unique_ptr<T> Get()
    {
        std::unique_ptr<T> element = mIdle.New();
        if (mActionOnGet) mActionOnGet(*element);
        return element;
    }
    void Release(std::unique_ptr<T> aElement)
    {
        if (!aElement)
            return Engine::Console::Info("error. Trying to destroy object that is already released to pool.");
        mIdle.Restore(std::move(aElement));
    }

private:
    Framework::Core::ObjectPool<T> mIdle;
    const Action mActionOnGet;
};

/// Empty lists that have their room already. From any thread.
template <class T>
class ListPool
{
public:
    using List = Generic::CList<T>;

    static std::unique_ptr<List> Get() { return sPool.Get(); }
    static void Release(std::unique_ptr<List> aToRelease) { sPool.Release(std::move(aToRelease)); }

private:
    static inline ObjectPool<List> sPool{{}, &List::Clear};
};

/// How a pooled thing is to be treated, as bits.
class Flags
{
public:
    static constexpr int32_t NONE = 0, PERMANENT = 1, DESTROY_ON_RECYCLE = 2;

    static constexpr bool IsPermanent(int32_t aFlag) { return aFlag & PERMANENT; }
    static constexpr bool DestroyOnRecycle(int32_t aFlag) { return aFlag & DESTROY_ON_RECYCLE; }
};
}
