#pragma once

#include "client/fight/EventBeanBase.h"

#include "engine/core/Delegate.h"

#include <unordered_map>
#include <vector>

namespace FightDemo
{
using EventListener = Engine::Delegate<void(const std::shared_ptr<EventBeanBase> &)>;

/// A listener that is to be removed.
class DelBean : public Quillmark::Pool::IPoolObject, public std::enable_shared_from_this<DelBean>
{
public:
    int32_t key = 0;
    EventListener action;

    void OnCreate(const Engine::Value & /*aState*/) override {}
    void OnRecycle(const Engine::Value & /*aState*/) override {}
    void Recycle(const Engine::Value &aState = {}) override;
};

/// Events by name or number, for whoever wants to hear them. A name keeps its number as long as the program runs.
/// Listeners may come and go while they are called: those who come hear the next event, and those who go are gone
/// before it. Main thread only.
///
///   QMEventCore::AddListener("hit", [](const auto &aBean) { ... });
///   QMEventCore::Fire("hit", TypedPool<EventBeanBase>::Create(damage));
class QMEventCore
{
public:
    /// Is to be called before anybody listens.
    static void Init();
    /// Removes all listeners.
    static void Clear();

    /// Adds a listener, unless it listens already.
    static void AddListener(const std::string &keyName, const EventListener &action);
    static void AddListener(int32_t key, const EventListener &action);
    static void RemoveListener(const std::string &keyName, const EventListener &action);
    static void RemoveListener(int32_t key, const EventListener &action);

    /// Tells the listeners. If nobody has ever listened to that name, the data stays with the caller.
    static void Fire(const std::string &keyName, const std::shared_ptr<EventBeanBase> &data);
    static void Fire(int32_t key, const std::shared_ptr<EventBeanBase> &data);
    /// Lets those go that are to go.
    static void CheckDelete();

    using EventMap = std::unordered_map<int32_t, std::vector<EventListener>>;
    /// The listeners by name; none before `Init`.
    static std::shared_ptr<EventMap> eventMap;
    static std::vector<std::shared_ptr<DelBean>> listTodel;
    static std::unordered_map<std::string, int32_t> eventNameToIdDict;
    /// The id that the next new name gets.
    static int32_t currentEventId;
};
}
