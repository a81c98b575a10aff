// For callers that name `Pool::ObjectPool`; others want `client/core/ObjectPool.h`.
#pragma once

#include "engine/core/Console.h"

#include <functional>
#include <memory>
#include <vector>

namespace Quillmark::Pool
{
/// Idle objects of any class. Whoever gets one owns it, so that it can be given back only once.
template <class T>
class ObjectPool
{
public:
    using Action = std::function<void(T &)>;

    /// Actions for every object that is handed out, and for every one that comes back.
    explicit ObjectPool(Action aActionOnGet = {}, Action aActionOnRelease = {})
        : mActionOnGet(std::move(aActionOnGet)), mActionOnRelease(std::move(aActionOnRelease))
    {
    }

    /// The object that came back last, or a new one.
    std::unique_ptr<T> Get()
    {
        std::unique_ptr<T> element;
        if (mStack.empty()) element = std::make_unique<T>();
        else
        {
            element = std::move(mStack.back());
            mStack.pop_back();
        }
        if (mActionOnGet) mActionOnGet(*element);
        return element;
    }

    void Release(std::unique_ptr<T> aElement)
    {
        if (!aElement)
            return Engine::Console::Info("error. Trying to destroy object that is already released to pool.");
        if (mActionOnRelease) mActionOnRelease(*aElement);
        mStack.push_back(std::move(aElement));
    }

private:
    std::vector<std::unique_ptr<T>> mStack;
    Action mActionOnGet, mActionOnRelease;
};
}
