#pragma once

#include "client/core/TypedPool.h"

#include "engine/core/Delegate.h"

/// What a `NotificationCenter` tells its observers. It goes back to its pool when they have all heard it, and must not
/// be kept.
class Notification : public Quillmark::Pool::IPoolObject, public std::enable_shared_from_this<Notification>
{
public:
    static std::shared_ptr<Notification> GetNotification(int32_t aId, const Engine::Value &aInfo = {});

    int32_t id = 0;
    Engine::Value info;

    void OnCreate(const Engine::Value & /*aState*/) override {}
    void OnRecycle(const Engine::Value & /*aState*/) override { info = {}; }
    void Recycle(const Engine::Value &aState = {}) override;
};

using Selector = Engine::Delegate<void(const std::shared_ptr<Notification> &aNotification)>;
