#pragma once

#include "engine/core/Console.h"

#include <string>
#include <vector>

namespace Engine
{
/// A listener as a template names it: a described method of a component, and what to call it with in place of the
/// event's own arguments, if that is given.
struct Listener
{
    Ref<Object> Target;
    std::string Method;
    Value Argument;
};

/// What all events share, whatever their arguments; scripts see this.
class EventBase
{
public:
    std::vector<Listener> Listeners;

    EventBase();
    EventBase(const EventBase &aOther);
    EventBase &operator=(const EventBase &aOther);
    virtual ~EventBase();
    virtual void AddFunction(std::shared_ptr<const Callable> aFunction) = 0;
    virtual void RemoveFunction(std::shared_ptr<const Callable> aFunction) = 0;
    /// Removes the listeners that were added while running; the template's stay, and those that are kept.
    virtual void Clear() = 0;
    /// The types of what listeners get.
    virtual const Signature &Arguments() const = 0;

protected:
    void CallListeners(void *const *aArguments) const;
};

/// The members that are events, of a class and its bases; and such an event of an object.
const std::vector<const Member *> &EventsOf(const Class &aType);
EventBase &EventOf(Object &aObject, const Member &aEvent);

/// Something that happened, told to the template's listeners first, then to those that are kept and to those added by
/// code. What one throws is logged, and the others are still told. Set to another, it takes over that one's listeners,
/// but for those that are kept; a new copy has the template's alone.
template <class... Args>
class Event : public EventBase
{
public:
    Event() = default;
    Event(const Event &aOther) : EventBase(aOther) {}
    Event &operator=(const Event &aOther)
    {
        Listeners = aOther.Listeners;
        mAdded = aOther.mAdded;
        return *this;
    }

    void Add(const Delegate<void(Args...)> &aListener) { mAdded += aListener; }
    /// For components that do their work by it, such as the list that a view moves: once, and until it is removed.
    void Keep(const Delegate<void(Args...)> &aListener)
    {
        mKept -= aListener;
        mKept += aListener;
    }
    /// In place of all that were added.
    void Set(const Delegate<void(Args...)> &aListener) { mAdded = aListener; }
    /// The last equal one.
    void Remove(const Delegate<void(Args...)> &aListener)
    {
        mAdded -= aListener;
        mKept -= aListener;
    }
    void AddFunction(std::shared_ptr<const Callable> aFunction) override
    {
        if (!aFunction) Console::MissFunction("Add");
        mAdded += aFunction;
    }
    void RemoveFunction(std::shared_ptr<const Callable> aFunction) override { mAdded -= aFunction; }
    void Clear() override { mAdded = nullptr; }
    const Signature &Arguments() const override { return SignatureOf<void(Args...)>::SIGNATURE; }

    void Raise(Args... aArgs) const
    {
        void *arguments[] = {const_cast<void *>(static_cast<const void *>(&aArgs))..., nullptr};
        if (!Listeners.empty()) CallListeners(arguments);
        for (const auto *listeners : {&mKept, &mAdded})
            listeners->Each([](auto &&aCall) { Guard("an event's listener", aCall); }, aArgs...);
    }

private:
    Delegate<void(Args...)> mKept, mAdded;
};

template <class... Args>
struct TypeMaker<Event<Args...>>
{
    static constexpr Type Make()
    {
        Type type = Living<Event<Args...>>(EKind::CLASS);
        type.Element = &theClass<EventBase>;
        return type;
    }
};
}
