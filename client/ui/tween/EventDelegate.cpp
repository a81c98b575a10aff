/*
 * Keeps calls to be made later: either a callback, or a method that is looked up by name on a
 * target at each call. Lists of them are kept free of duplicates by Add, which compares with
 * Equals. Executing a list runs its entries in order, drops those meant for one time, and copes
 * with entries that change the list meanwhile.
 */
#include "client/ui/tween/EventDelegate.h"

#include "engine/core/Call.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto parameterDescription =
    Describe<EventDelegate::Parameter>("EventDelegate.Parameter")
        .Members<&EventDelegate::Parameter::obj, &EventDelegate::Parameter::field>()
        .Constructor();
static const auto description = Describe<EventDelegate>("EventDelegate")
                                    .Members<&EventDelegate::mParameters, &EventDelegate::oneShot>()
                                    .Constructor<EventDelegate::Callback>()
                                    .Constructor<Object *, std::string>();

Value EventDelegate::Parameter::Get() const
{
    Value value(obj);
    // The field is read at the time of the call, so the method gets its present value. Without an
    // object the argument is a null one.
    if (obj) ReadByName(*obj, field, value);
    return value;
}

bool EventDelegate::Execute() const
{
    if (mCallback)
    {
        if (!mCallback.IsGone()) mCallback(); // else the game has begun anew meanwhile
        // True tells that there was a callback, not that it ran.
        return true;
    }
    const Member *method = mTarget ? mTarget->Type().Find(mMethodName) : nullptr;
    if (!method || method->Kind != EMember::METHOD) return false;
    std::vector<Value> arguments;
    for (const Parameter &parameter : mParameters) arguments.push_back(parameter.Get());
    // Only the number of parameters is compared, not their types. With two arguments, a method
    // that has only a form with one isn't called, and the result is false.
    const bool fits = std::ranges::any_of(method->Functions, [&](const Function &aFunction)
                                          { return aFunction.Signature->Parameters.size() == arguments.size(); });
    if (fits) CallByName(*mTarget, mMethodName, arguments);
    return fits;
}

bool EventDelegate::Equals(const EventDelegate &aOther) const
{
    // Parameters and oneShot don't count. Adding the same call again with another aOneShot
    // therefore leaves the first entry as it was.
    return mCallback == aOther.mCallback && mTarget == aOther.mTarget && mMethodName == aOther.mMethodName;
}

void EventDelegate::Set(List &aList, const std::shared_ptr<EventDelegate> &aDelegate) { aList = {aDelegate}; }

void EventDelegate::Add(List &aList, const EventDelegate &aDelegate, bool aOneShot)
{
    for (const auto &entry : aList)
        if (entry && entry->Equals(aDelegate)) return;
    // The list gets its own copy, so oneShot is set there and not on the caller's delegate.
    aList.push_back(std::make_shared<EventDelegate>(aDelegate));
    aList.back()->oneShot = aOneShot;
}

bool EventDelegate::Remove(List &aList, const EventDelegate &aDelegate)
{
    const auto entry =
        std::ranges::find_if(aList, [&](const auto &aEntry) { return aEntry && aEntry->Equals(aDelegate); });
    if (entry == aList.end()) return false;
    aList.erase(entry);
    return true;
}

void EventDelegate::Execute(List &aList)
{
    for (size_t i = 0; i < aList.size();)
    {
        // Holding the pointer keeps the entry alive even if it takes itself off the list while it
        // runs.
        const auto entry = aList[i];
        if (entry) Guard("what follows a movement", [&] { entry->Execute(); });
        if (i >= aList.size()) return;
        // If A in a list of A and B removes itself, B moves to place 0. It isn't A, so the index
        // stays and B runs next.
        if (aList[i] != entry) continue; // it has changed the list
        if (entry && entry->oneShot) aList.erase(aList.begin() + ptrdiff_t(i));
        else ++i;
    }
}
