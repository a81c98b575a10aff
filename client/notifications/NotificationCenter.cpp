/*
 * Keeps registrations in one list and tells observers from lists by number that are built from it.
 * Adding and removing only mark entries and set a dirty flag; the next post, or an immediate
 * removal, rebuilds the lists first. That lets callbacks add, remove and post while a round is
 * running.
 */
#include "client/notifications/NotificationCenter.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

using Engine::Value;

namespace
{
void CheckObserver(const Value &aObserver)
{
    if (aObserver.If<std::monostate>()) throw std::invalid_argument("The observer must not be null");
}

/// Back to its pool, however the round ends.
struct Round
{
    std::shared_ptr<Notification> Told;
    ~Round() { Told->Recycle(); }
};
}

NotificationCenter &NotificationCenter::Default()
{
    static const std::shared_ptr<NotificationCenter> instance = GetNew();
    return *instance;
}

void NotificationCenter::AddObserver(const Value &aObserver, const Selector &aSelector, int32_t aNotificationId)
{
    CheckObserver(aObserver);
    // The old entry is only marked, so a round that is under way skips it. The new one goes to the
    // end, and so is heard first after the rebuild.
    for (const auto &item : mItems)
        if (item->Key == aNotificationId && item->Observer == aObserver) item->IsValid = false;
    mItems.push_back(std::make_shared<BaseItem>(BaseItem{aObserver, aNotificationId, aSelector}));
    mDirty = true;
}

void NotificationCenter::PostNotification(int32_t aNotificationId, const Value &aInfo)
{
    PostNotification(Notification::GetNotification(aNotificationId, aInfo));
}

void NotificationCenter::PostNotification(const std::shared_ptr<Notification> &aNotification)
{
    if (!aNotification) throw std::invalid_argument("The notification must not be null");
    // Stands before the search, so that a notification without observers is recycled too.
    const Round round{aNotification};
    RemoveObserverImmediately();
    const auto found = mItemsByKey.find(aNotification->id);
    if (found == mItemsByKey.end()) return;
    // A post from within a callback may replace the map; this pointer keeps the list alive for the
    // loop.
    const std::shared_ptr<const Items> items = found->second;
    for (const auto &item : *items)
        if (item->IsHeard()) item->Callback(aNotification);
}

void NotificationCenter::RemoveObserver(const Value &aObserver, int32_t aNotificationId)
{
    CheckObserver(aObserver);
    for (const auto &item : mItems)
        if ((aNotificationId < 0 || item->Key == aNotificationId) && item->Observer == aObserver) item->IsValid = false;
    mDirty = true;
}

void NotificationCenter::RemoveObserverImmediately(const Value &aObserver, int32_t aNotificationId)
{
    RemoveObserver(aObserver, aNotificationId);
    RemoveObserverImmediately();
}

void NotificationCenter::RemoveObserverImmediately()
{
    // The flag is cleared before the rebuild, so a change made while old callbacks are freed sets
    // it again and isn't lost.
    if (std::exchange(mDirty, false)) ExecuteDirty();
}

void NotificationCenter::ExecuteDirty()
{
    const Items all = std::exchange(mItems, {}); // freed last: what a callback holds may come back here as it ends
    std::ranges::copy_if(all, std::back_inserter(mItems), [](const auto &aItem) { return aItem->IsHeard(); });
    std::unordered_map<int32_t, std::shared_ptr<Items>> byKey;
    // Walks backwards to put the latest first: A, then B, registered for one number gives B, A.
    for (auto item = mItems.rbegin(); item != mItems.rend(); ++item)
    {
        std::shared_ptr<Items> &items = byKey[(*item)->Key];
        if (!items) items = std::make_shared<Items>();
        items->push_back(*item);
    }
    mItemsByKey = {byKey.begin(), byKey.end()};
}
