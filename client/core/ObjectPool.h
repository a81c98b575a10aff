#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Quillmark::Framework::Core
{
/// Used objects for the next user, such as packets and their buffers: the one that came back last goes first. It never
/// shrinks. From any thread.
template <class T, class Pointer = std::unique_ptr<T>>
class ObjectPool
{
public:
    /// The action runs on each object that comes back, in the thread that brings it.
    explicit ObjectPool(std::function<void(T &)> aResetAction = {}) : mResetAction(std::move(aResetAction)) {}

    Pointer New()
    {
        std::unique_lock lock(mMutex);
        if (Disable || mObjectStack.empty()) return lock.unlock(), Pointer(new T);
        Pointer object = std::move(mObjectStack.back());
        mObjectStack.pop_back();
        return object;
    }

    void Restore(Pointer aPoolObject)
    {
        if (!aPoolObject) return;
        if (mResetAction) mResetAction(*aPoolObject);
        if (Disable) return;
        std::lock_guard lock(mMutex);
        mObjectStack.push_back(std::move(aPoolObject));
    }

    void Clear()
    {
        std::vector<Pointer> dropped; // destroyed after the lock is released
        std::lock_guard lock(mMutex);
        dropped.swap(mObjectStack);
    }

    /// Calls the function for each object that is there, in the order in which they will go.
    template <class F>
    void Each(F &&aUse) const
    {
        std::lock_guard lock(mMutex);
        for (auto object = mObjectStack.rbegin(); object != mObjectStack.rend(); ++object)
            aUse(std::as_const(**object));
    }

    /// While this is set, the pool keeps no objects.
    std::atomic<bool> Disable = false;

private:
    mutable std::mutex mMutex;
    std::vector<Pointer> mObjectStack;
    const std::function<void(T &)> mResetAction;
};
}
