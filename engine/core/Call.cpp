/*
 * Calls methods and reads or writes fields and properties by their descriptions, with Values on
 * the outside. Arguments and written values are converted into a Space, a Result takes what a
 * function gives, and Value::From makes a Value of that. CallByName finds an overload by trying
 * them with TryCall, where an argument that doesn't fit is an answer and no error.
 */
#include "engine/core/Call.h"

#include <algorithm>
#include <deque>

namespace Engine
{
namespace
{
/// False, with nothing called, if an argument doesn't fit; if they are to fit exactly, also if one would be converted.
bool TryCall(Object &aTarget, const Function &aFunction, const std::vector<Value> &aArguments, bool aExactly,
             Value &aResult)
{
    const auto &parameters = aFunction.Signature->Parameters;
    const size_t required = parameters.size() - aFunction.Defaults.size();
    if (aArguments.size() < required || aArguments.size() > parameters.size()) return false;

    // A deque, as a Space can't be moved and its address must stay while more are added.
    std::deque<Space> spaces;
    std::vector<void *> addresses;
    for (size_t i = 0; i < parameters.size(); ++i)
    {
        if (!parameters[i].Type->Construct) return false;
        const Value &argument = i < aArguments.size() ? aArguments[i] : aFunction.Defaults[i - required];
        void *place = spaces.emplace_back(*parameters[i].Type).Get();
        if (!argument.To(*parameters[i].Type, place)) return false;
        // For a reference the place holds a pointer: the function gets what that points to, and
        // null doesn't fit.
        if (parameters[i].Pass == EPass::REFERENCE && !(place = *static_cast<void **>(place))) return false;
        // Read back from its place, a converted argument is of another kind than the one given.
        if (aExactly && Value::From(parameters[i], place).Inside().index() != argument.Inside().index()) return false;
        addresses.push_back(place);
    }

    const Result result(aFunction, &aTarget, addresses.data());
    // Read while the arguments still live, as the result may refer to one of them.
    aResult = Value::From(result.Type(), result.Get());
    return true;
}
}

Value CallByName(Object &aTarget, std::string_view aMethod, const std::vector<Value> &aArguments)
{
    const Member *member = aTarget.Type().Find(aMethod);
    Value result;
    // Each count of arguments is tried on the overloads, first exactly, then with conversion,
    // before the last argument is dropped. So a converting call with two arguments wins over an
    // exact one with the first alone.
    if (member && (member->Kind == EMember::METHOD || member->Kind == EMember::STATIC_METHOD))
        for (std::vector<Value> arguments = aArguments;; arguments.pop_back()) // a method may take fewer
        {
            for (const bool exactly : {true, false})
                for (const Function &function : member->Functions)
                    if (TryCall(aTarget, function, arguments, exactly, result)) return result;
            if (arguments.empty()) break;
        }
    throw std::invalid_argument(std::string(aTarget.Type().Label()) + " has no method \"" + std::string(aMethod) +
                                "\" for " + std::to_string(aArguments.size()) + " such arguments");
}

bool CanCall(const Class &aType, std::string_view aMethod, size_t aArguments)
{
    const Member *member = aType.Find(aMethod);
    if (!member || (member->Kind != EMember::METHOD && member->Kind != EMember::STATIC_METHOD)) return false;
    // With three parameters and one default, 2 + 1 is enough and 1 + 1 isn't. Types aren't looked
    // at, so CallByName may still throw.
    const auto isEnough = [&](const Function &aFunction) // it may take fewer
    { return aArguments + aFunction.Defaults.size() >= aFunction.Signature->Parameters.size(); };
    return std::ranges::any_of(member->Functions, isEnough);
}

bool ReadByName(Object &aObject, std::string_view aMember, Value &aValue)
{
    const Member *member = aObject.Type().Find(aMember);
    if (!member || (member->Kind != EMember::FIELD && member->Kind != EMember::PROPERTY)) return false;
    aValue = ReadMember(*member, &aObject);
    return true;
}

Value ReadMember(const Member &aMember, void *aThing)
{
    if (aMember.Kind == EMember::FIELD)
        return Value::From(*aMember.Type, static_cast<const std::byte *>(aThing) + aMember.Offset);
    const Result result(aMember.Functions[0], aThing, nullptr);
    return Value::From(result.Type(), result.Get());
}

bool WriteMember(const Member &aMember, void *aThing, const Value &aValue)
{
    // Converted aside first, so that the thing is untouched if the value doesn't fit.
    const Space taken(aMember.Takes());
    if (!aValue.To(aMember.Takes(), taken.Get())) return false;
    aMember.Write(aThing, taken.Get());
    return true;
}

static const Type &Makeable(const Type &aType)
{
    if (aType.Construct) return aType;
    throw std::invalid_argument("no " + std::string(aType.Element ? aType.Element->Label() : "value") +
                                " can be made here");
}

// The type is checked before memory is taken. A value of up to 64 bytes lies within the Space, a
// larger one on the heap.
Space::Space(const Type &aType)
    : mType(Makeable(aType)), mPlace(aType.Size <= sizeof mNear ? mNear : operator new(aType.Size))
{
    mType.Construct(mPlace);
}

Space::~Space()
{
    mType.Destruct(mPlace);
    if (mPlace != mNear) operator delete(mPlace);
}

Result::Result(const Function &aFunction, void *aSelf, void *const *aArguments) : mKind(aFunction.Signature->Result)
{
    if (mKind.Pass == EPass::VALUE)
    {
        if (Type().Size > sizeof mNear) mFar = std::make_unique<std::byte[]>(Type().Size);
        void *place = mFar ? mFar.get() : mNear;
        aFunction.Invoker(aSelf, aArguments, place);
        mAddress = place;
    }
    else
    {
        // Here the function gives an address. For a reference that address is itself the value, so
        // Get points to mGiven; otherwise Get gives the address as it is.
        aFunction.Invoker(aSelf, aArguments, &mGiven);
        mAddress = mKind.Pass == EPass::REFERENCE ? &mGiven : mGiven;
    }
}

Result::~Result()
{
    // Only a result by value was made in here and has to be ended here.
    if (mKind.Pass == EPass::VALUE && Type().Destruct) Type().Destruct(const_cast<void *>(mAddress));
}
}
