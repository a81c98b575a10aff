#include "engine/core/Call.h"

#include <deque>

namespace Engine
{
namespace
{
/// False, with nothing called, if an argument doesn't fit.
bool TryCall(Object &aTarget, const Function &aFunction, const std::vector<Value> &aArguments, Value &aResult)
{
    const auto &parameters = aFunction.Signature->Parameters;
    std::deque<Space> spaces;
    std::vector<void *> addresses;
    for (size_t i = 0; i < parameters.size(); ++i)
    {
        void *place = spaces.emplace_back(*parameters[i].Type).Get();
        if (!aArguments[i].To(*parameters[i].Type, place)) return false;
        if (parameters[i].Pass == EPass::REFERENCE && !(place = *static_cast<void **>(place))) return false;
        addresses.push_back(place);
    }

    const Result result(aFunction, &aTarget, addresses.data());
    aResult = Value::From(result.Type(), result.Get());
    return true;
}
}

Value CallByName(Object &aTarget, std::string_view aMethod, const std::vector<Value> &aArguments)
{
    const Member *member = aTarget.Type().Find(aMethod);
    Value result;
    if (member && (member->Kind == EMember::METHOD || member->Kind == EMember::STATIC_METHOD))
        for (const Function &function : member->Functions)
            if (function.Signature->Parameters.size() == aArguments.size() &&
                TryCall(aTarget, function, aArguments, result))
                return result;
    throw std::invalid_argument(std::string(aTarget.Type().Name) + " has no method \"" + std::string(aMethod) +
                                "\" for " + std::to_string(aArguments.size()) + " such arguments");
}

Space::Space(const Type &aType) : mType(aType), mPlace(aType.Size <= sizeof mNear ? mNear : operator new(aType.Size))
{
    if (mType.Construct) mType.Construct(mPlace);
}

Space::~Space()
{
    if (mType.Construct) mType.Destruct(mPlace);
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
        aFunction.Invoker(aSelf, aArguments, &mGiven);
        mAddress = mKind.Pass == EPass::REFERENCE ? &mGiven : mGiven;
    }
}

Result::~Result()
{
    if (mKind.Pass == EPass::VALUE && Type().Destruct) Type().Destruct(const_cast<void *>(mAddress));
}
}
