#pragma once

#include "engine/lua/LuaReference.h"

#include "engine/core/Delegate.h"

#include <memory>
#include <stdexcept>
#include <vector>

namespace Engine
{
/// What a script failed with: its message and where it was.
class LuaError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// A function of a script, held by the host. Any delegate can be made from one: `Delegate<void(int)> done = function;`.
/// An error in it leaves the call as `LuaError`. Once its environment is closed, lists of listeners and timers drop it
/// by themselves; the first call that is made all the same tells `OnClosed`, and each gives a neutral result.
class LuaFunction : public Callable
{
public:
    explicit LuaFunction(std::shared_ptr<const LuaReference> aReference) : mReference(std::move(aReference)) {}

    void Call(const Signature &aSignature, void *const *aArguments, void *aResult) const override;
    /// The same function of the same environment.
    bool Equals(const Callable &aOther) const override;
    bool IsGone() const override { return !mReference->IsOpen(); }

    /// With whatever arguments; gives all results.
    std::vector<Value> Call(const std::vector<Value> &aArguments) const;

    /// The same for a script's function on top of the stack. What it leaves there goes with the caller's `LuaStack`.
    static void CallTop(lua_State *aState, const Signature &aSignature, void *const *aArguments, void *aResult);

    const std::shared_ptr<const LuaReference> &Reference() const { return mReference; }

    /// Told where a script's function is called whose environment has closed. Without a listener, the console is.
    static Delegate<void()> OnClosed;

private:
    bool IsOpen() const;

    std::shared_ptr<const LuaReference> mReference;
    mutable bool mHasToldOfItsEnd = false;
};
}
