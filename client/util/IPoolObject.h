#pragma once

#include "client/util/PoolMark.h"

#include "engine/core/Value.h"

namespace Quillmark::Pool
{
/// What `TypedPool` can hold. The state is whatever the caller wants to hand over, or nothing.
class IPoolObject : public PoolMark
{
public:
    virtual ~IPoolObject() = default;

    /// When it leaves the pool.
    virtual void OnCreate(const Engine::Value &aState) = 0;
    /// When it comes back: time to let go of whatever it holds.
    virtual void OnRecycle(const Engine::Value &aState) = 0;
    /// Gives itself back to its pool.
    virtual void Recycle(const Engine::Value &aState) = 0;
};
}
