/*
 * Keeps listeners in lists by number and calls them when an event is fired; names are first turned
 * into numbers. Removals wait in listTodel until the next AddListener or Fire that gets as far as
 * CheckDelete. Fire counts the events that carry a bean and recycles it when the last one is done.
 * Init has to come first, for without the map listeners are not taken.
 */
#include "client/fight/QMEventCore.h"

#include "client/core/TypedPool.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Pool::TypedPool;

namespace FightDemo
{
using Core = QMEventCore;
using Bean = std::shared_ptr<EventBeanBase>;

namespace
{
/// Goes when no script keeps it: it may be fired again, and needs no pool.
class ScriptBean : public EventBeanBase
{
public:
    // Drops the data but stays out of the pool, since a script may still hold it.
    void Recycle(const Value &aState) override { OnRecycle(aState); }
};
std::shared_ptr<EventBeanBase> MakeBean() { return std::make_shared<ScriptBean>(); }
}

static const auto bean = Describe<EventBeanBase>("FightDemo.EventBeanBase")
                             .MadeBy<&MakeBean>()
                             .Members<&EventBeanBase::data, &EventBeanBase::Recycle>();
static const auto delBean = Describe<DelBean>("FightDemo.DelBean").Members<&DelBean::key, &DelBean::action>();
static const auto description =
    Describe<Core>("FightDemo.QMEventCore")
        .Members<&Core::Init, &Core::Clear, &Core::CheckDelete, &Core::eventMap, &Core::listTodel,
                 &Core::eventNameToIdDict, &Core::currentEventId,
                 static_cast<void (*)(const std::string &, const EventListener &)>(&Core::AddListener),
                 static_cast<void (*)(int32_t, const EventListener &)>(&Core::AddListener),
                 static_cast<void (*)(const std::string &, const EventListener &)>(&Core::RemoveListener),
                 static_cast<void (*)(int32_t, const EventListener &)>(&Core::RemoveListener),
                 static_cast<void (*)(const std::string &, const Bean &)>(&Core::Fire),
                 static_cast<void (*)(int32_t, const Bean &)>(&Core::Fire)>();

std::shared_ptr<Core::EventMap> Core::eventMap;
std::vector<std::shared_ptr<DelBean>> Core::listTodel;
std::unordered_map<std::string, int32_t> Core::eventNameToIdDict;
int32_t Core::currentEventId = 0;

void EventBeanBase::Recycle(const Value &aState) { TypedPool<EventBeanBase>::Recycle(shared_from_this(), aState); }

void DelBean::Recycle(const Value &aState)
{
    // Let go here because OnRecycle does nothing: an idle object in the pool would otherwise hold
    // on to the listener.
    action = {};
    TypedPool<DelBean>::Recycle(shared_from_this(), aState);
}

void Core::Init()
{
    // A second call keeps the listeners there are.
    if (eventMap) return;
    eventMap = std::make_shared<EventMap>();
    listTodel.clear();
}

void Core::Clear()
{
    if (!eventMap) return;
    eventMap->clear();
    listTodel.clear();
}

void Core::AddListener(const std::string &keyName, const EventListener &action)
{
    // Names and plain numbers share one map: the first name gets 0, so firing 0 reaches its
    // listeners as well.
    const auto [known, isNew] = eventNameToIdDict.try_emplace(keyName, currentEventId);
    if (isNew) ++currentEventId;
    AddListener(known->second, action);
}

void Core::AddListener(int32_t key, const EventListener &action)
{
    if (!action) return Console::MissFunction("AddListener");
    if (!eventMap) return;
    // Without this, a listener removed and added again would count as a duplicate below, and the
    // removal still waiting would then take it out.
    CheckDelete(); // also of this very listener
    std::vector<EventListener> &listeners = (*eventMap)[key];
    std::erase_if(listeners, [](const EventListener &aListener) { return aListener.IsGone(); });
    if (std::ranges::find(listeners, action) == listeners.end()) listeners.push_back(action);
}

void Core::RemoveListener(const std::string &keyName, const EventListener &action)
{
    const auto known = eventNameToIdDict.find(keyName);
    if (known != eventNameToIdDict.end()) RemoveListener(known->second, action);
}

void Core::RemoveListener(int32_t key, const EventListener &action)
{
    // Just notes the wish. A listener removed while an event is being fired may therefore still
    // hear that one.
    const auto &leaving = listTodel.emplace_back(TypedPool<DelBean>::Create());
    leaving->key = key;
    leaving->action = action;
}

void Core::Fire(const std::string &keyName, const Bean &data)
{
    const auto known = eventNameToIdDict.find(keyName);
    if (known != eventNameToIdDict.end()) Fire(known->second, data);
}

void Core::Fire(int32_t key, const Bean &data)
{
    // A number whose last listener was removed keeps its empty list, so its data is still
    // recycled. After Clear the number is missing, and the data stays with the caller.
    if (!eventMap || !eventMap->contains(key)) return;
    CheckDelete();
    const std::vector<EventListener> listeners = (*eventMap)[key]; // a copy, for listeners may change the list
    // A listener that fires the same bean again raises this from 1 to 2. The inner event brings it
    // back to 1 and leaves the bean alone; the outer one reaches 0 and recycles it.
    if (data) ++data->mEvents;
    for (const EventListener &listener : listeners)
        if (!listener.IsGone()) Guard("a listener of an event", [&] { listener(data); });
    if (data && --data->mEvents == 0) data->Recycle();
}

void Core::CheckDelete()
{
    // The list is taken away whole, so a removal asked for meanwhile goes into a new list and does
    // not disturb this loop.
    for (const auto &leaving : std::exchange(listTodel, {}))
    {
        if (eventMap && eventMap->contains(leaving->key))
        {
            std::vector<EventListener> &listeners = (*eventMap)[leaving->key];
            // One match is enough, as AddListener takes no duplicates. A listener that isn't there
            // is let pass.
            const auto place = std::ranges::find(listeners, leaving->action);
            if (place != listeners.end()) listeners.erase(place);
        }
        leaving->Recycle();
    }
}
}
