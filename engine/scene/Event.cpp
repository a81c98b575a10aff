/*
 * Describes listeners and events to scripts, finds the event members of a class, and calls the
 * listeners that a template names. EventsOf walks a class and its bases once and remembers the
 * result; EventOf turns such a member into the event inside an object. CallListeners gets the
 * arguments as bare pointers from Event::Raise and wraps them by the event's signature.
 */
#include "engine/scene/Event.h"

#include "engine/core/Call.h"
#include "engine/core/Describe.h"

namespace Engine
{
static const auto listenerDescription = Describe<Listener>("Engine.Listener")
                                            .Constructor<>()
                                            .Members<&Listener::Target, &Listener::Method, &Listener::Argument>();
static const auto eventDescription = Describe<EventBase>("Engine.Event")
                                         .Members<&EventBase::Listeners, &EventBase::Clear>()
                                         .Method<&EventBase::AddFunction>("Add")
                                         .Method<&EventBase::RemoveFunction>("Remove");

// Here rather than in each class that has an event.
EventBase::EventBase() = default;
EventBase::EventBase(const EventBase &aOther) = default;
EventBase &EventBase::operator=(const EventBase &aOther) = default;
EventBase::~EventBase() = default;

const std::vector<const Member *> &EventsOf(const Class &aType)
{
    // Lists clear their rows while they scroll.
    static std::unordered_map<const Class *, std::vector<const Member *>> known;
    // Only a class that is new here has its bases walked. The returned reference stays good when
    // other classes are added to the map.
    const auto [entry, isNew] = known.try_emplace(&aType);
    for (const Class *type = isNew ? &aType : nullptr; type; type = type->Base)
        for (const Member &member : type->Members)
            if (member.Kind == EMember::FIELD && member.Type->Element == &ClassOf<EventBase>())
                entry->second.push_back(&member);
    return entry->second;
}

EventBase &EventOf(Object &aObject, const Member &aEvent)
{
    // The offset counts from the start of the object, so the member has to come from this object's
    // own class or its bases.
    return *reinterpret_cast<EventBase *>(reinterpret_cast<std::byte *>(&aObject) + aEvent.Offset);
}

void EventBase::CallListeners(void *const *aArguments) const
{
    // Its size is the next index: the first parameter takes aArguments[0], the second
    // aArguments[1].
    std::vector<Value> own;
    for (const Parameter &parameter : Arguments().Parameters)
        own.push_back(Value::From(parameter, aArguments[own.size()]));

    const std::vector<Listener> listeners = Listeners; // they may change the list
    for (const Listener &listener : listeners)
    {
        Object *target = listener.Target.Get();
        if (!target) continue;
        Guard([&] { return "a listener, " + listener.Method + " of " + target->ToText(); },
              [&] {
                  // A given argument replaces the whole list: an event with two arguments then
                  // calls this method with one.
                  CallByName(*target, listener.Method,
                             listener.Argument.IsNone() ? own : std::vector{listener.Argument});
              });
    }
}
}
