// For asset references; a pool that keeps its objects is `client/core/ObjectPool.h`.
#pragma once

#include <memory>

namespace Quillmark::AssetManager
{
/// Where used objects go. It keeps none: each is cleaned, and ends with its last holder.
template <class T>
class ObjectPool
{
public:
    std::shared_ptr<T> Get() const { return std::make_shared<T>(); }
    void Restore(const std::shared_ptr<T> &aPoolObject) const
    {
        if (aPoolObject) aPoolObject->Recycle();
    }
};
}
