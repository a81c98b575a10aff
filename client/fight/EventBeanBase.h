#pragma once

#include "client/core/TypedPool.h"

#include <memory>

namespace FightDemo
{
/// What an event brings to its listeners. It goes back to its pool when all have heard it, and must not be kept.
class EventBeanBase : public Quillmark::Pool::IPoolObject, public std::enable_shared_from_this<EventBeanBase>
{
public:
    Engine::Value data;
    /// Events that bring it right now: a listener may pass it on.
    int32_t mEvents = 0;

    void OnCreate(const Engine::Value &aState) override { data = aState; }
    void OnRecycle(const Engine::Value & /*aState*/) override { data = {}; }
    void Recycle(const Engine::Value &aState = {}) override;
};
}
