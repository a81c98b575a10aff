/*
 * Draws notifications from a typed pool, fills them in and gives them back, and describes their
 * two fields to the engine.
 */
#include "client/notifications/Notification.h"

#include "client/core/TypedPool.h"

#include "engine/core/Describe.h"

using Quillmark::Pool::TypedPool;

static const auto description =
    Engine::Describe<Notification>("Notification").Members<&Notification::id, &Notification::info>();

std::shared_ptr<Notification> Notification::GetNotification(int32_t aId, const Engine::Value &aInfo)
{
    std::shared_ptr<Notification> notification = TypedPool<Notification>::Create();
    notification->id = aId;
    notification->info = aInfo;
    return notification;
}

void Notification::Recycle(const Engine::Value &aState)
{
    // Needs a shared pointer to own the object already; otherwise `shared_from_this` throws.
    TypedPool<Notification>::Recycle(shared_from_this(), aState);
}
