#pragma once

#include "engine/core/Value.h"

#include <string_view>

namespace Engine
{
/// Calls a described method by its name: the overload that the arguments fit, if there is one without converting them,
/// or that the first of them fit. Throws `std::invalid_argument` if none fits; what the method throws comes out.
Value CallByName(Object &aTarget, std::string_view aMethod, const std::vector<Value> &aArguments = {});

/// Whether the class has a method of that name for so many arguments.
bool CanCall(const Class &aType, std::string_view aMethod, size_t aArguments);

/// Reads a described field or property of the object. False, with nothing changed, if there is none of that name.
bool ReadByName(Object &aObject, std::string_view aMember, Value &aValue);

/// Reads a field or property of that thing.
Value ReadMember(const Member &aMember, void *aThing);
/// Also a static field, for which there need be no thing. False, with nothing changed, if the value doesn't fit.
bool WriteMember(const Member &aMember, void *aThing, const Value &aValue);

/// Room for one value of any type, made and ended with the scope. Throws `std::invalid_argument` where only code can
/// make one.
class Space
{
public:
    explicit Space(const Type &aType);
    ~Space();
    Space(const Space &) = delete;

    void *Get() const { return mPlace; }

private:
    const Type &mType;
    void *mPlace;
    alignas(std::max_align_t) std::byte mNear[64];
};

/// Calls a function and holds what it gave, however it gave it.
class Result
{
public:
    Result(const Function &aFunction, void *aSelf, void *const *aArguments);
    ~Result();
    Result(const Result &) = delete;

    const Engine::Type &Type() const { return *mKind.Type; }
    /// The address of a value of that type.
    const void *Get() const { return mAddress; }

private:
    const Parameter &mKind;
    const void *mAddress = nullptr;
    void *mGiven = nullptr;
    std::unique_ptr<std::byte[]> mFar;
    alignas(std::max_align_t) std::byte mNear[64];
};
}
