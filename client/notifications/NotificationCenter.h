#pragma once

#include "client/notifications/Notification.h"

#include <unordered_map>
#include <vector>

/// Tells observers within the client what has happened, by numbers that both sides know. The latest observer hears it
/// first. Observers may come and go while one is being told: who comes hears the next one, who goes hears nothing more.
/// A component or a script that ends without a word goes by itself. Main thread only.
///
///   NotificationCenter::Default().AddObserver(this, [](const auto &aNotification) { ... }, 30001);
///   NotificationCenter::Default().RemoveObserver(this);
class NotificationCenter
{
public:
    /// The one that all share.
    static NotificationCenter &Default();
    static std::shared_ptr<NotificationCenter> GetNew() { return std::make_shared<NotificationCenter>(); }

    /// An observer is a component, a script's table, or whatever else tells it apart, such as a name. It has one
    /// callback for each number: the latest.
    void AddObserver(const Engine::Value &aObserver, const Selector &aSelector, int32_t aNotificationId);

    void PostNotification(int32_t aNotificationId, const Engine::Value &aInfo = {});
    /// What an observer throws ends the round, and comes out.
    void PostNotification(const std::shared_ptr<Notification> &aNotification);

    /// Removes an observer for one number, or for all if that is negative. The callbacks are kept until the next
    /// notification.
    void RemoveObserver(const Engine::Value &aObserver, int32_t aNotificationId = -1);
    /// The same, and lets go of the callbacks too.
    void RemoveObserverImmediately(const Engine::Value &aObserver, int32_t aNotificationId = -1);
    /// Lets go of what has been removed.
    void RemoveObserverImmediately();

private:
    struct BaseItem
    {
        Engine::Value Observer;
        int32_t Key;
        Selector Callback;
        bool IsValid = true;

        bool IsHeard() const { return IsValid && !Observer.IsNone() && !Callback.IsGone(); }
    };
    using Items = std::vector<std::shared_ptr<BaseItem>>;

    void ExecuteDirty();

    Items mItems; // in the order in which they were registered
    /// The observers by number, the latest first, as of the last rebuild. A list is never changed, since someone may be
    /// walking it.
    std::unordered_map<int32_t, std::shared_ptr<const Items>> mItemsByKey;
    bool mDirty = false;
};
