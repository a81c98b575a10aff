#pragma once

#include "engine/core/Delegate.h"

#include <memory>
#include <vector>

/// Something to be called once a movement has ended: a function, or a described method of an object, by its name. Lists
/// of them can change while they are being called.
class EventDelegate
{
public:
    using Callback = Engine::Delegate<void()>;
    using List = std::vector<std::shared_ptr<EventDelegate>>;

    /// Where the method finds one of its arguments: in that property or field of the object, or the object itself.
    struct Parameter
    {
        Engine::Ref<Engine::Object> obj;
        std::string field;

        Engine::Value Get() const;
        bool operator==(const Parameter &) const = default;
    };

    EventDelegate() = default;
    explicit EventDelegate(Callback aCallback) : mCallback(std::move(aCallback)) {}
    EventDelegate(Engine::Object *aTarget, std::string aMethodName)
        : mTarget(aTarget), mMethodName(std::move(aMethodName))
    {
    }

    /// False if there is nothing to call, or the parameters don't fit.
    bool Execute() const;
    bool isValid() const { return mCallback || (mTarget && !mMethodName.empty()); }
    /// The same function, or the same method of the same object.
    bool Equals(const EventDelegate &aOther) const;

    std::vector<Parameter> mParameters;
    /// Is removed from its list once it was called.
    bool oneShot = false;

    /// The only one in the list from now on.
    static void Set(List &aList, const std::shared_ptr<EventDelegate> &aDelegate);
    /// A copy, unless an equal one is there.
    static void Add(List &aList, const EventDelegate &aDelegate, bool aOneShot);
    /// The first equal one.
    static bool Remove(List &aList, const EventDelegate &aDelegate);
    static void Execute(List &aList);

private:
    Callback mCallback;
    Engine::Ref<Engine::Object> mTarget;
    std::string mMethodName;
};
