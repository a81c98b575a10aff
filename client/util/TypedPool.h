#pragma once

#include "client/util/IPoolObject.h"

#include <memory>
#include <mutex>
#include <vector>

namespace Quillmark::Pool
{
/// The idle objects of one class, one pool for the whole client. From any thread.
template <class T>
class TypedPool
{
public:
    /// The object that came back last, or a new one.
    static std::shared_ptr<T> Create(const Engine::Value &aState = {})
    {
        std::shared_ptr<T> object = Take();
        if (!object) object = std::make_shared<T>();
        object->Wake();
        object->OnCreate(aState);
        return object;
    }

    static void Recycle(const std::shared_ptr<T> &aObject, const Engine::Value &aState = {})
    {
        if (!aObject->Rest([&] { aObject->OnRecycle(aState); })) return;
        std::lock_guard lock(sMutex);
        sIdle.push_back(aObject);
    }

private:
    static std::shared_ptr<T> Take()
    {
        std::lock_guard lock(sMutex);
        if (sIdle.empty()) return nullptr;
        std::shared_ptr<T> object = std::move(sIdle.back());
        sIdle.pop_back();
        return object;
    }

    static inline std::mutex sMutex;
    static inline std::vector<std::shared_ptr<T>> sIdle;
};
}
