/*
 * Lets the host call a script's function like any other callable. `Call` checks that the
 * environment is open, puts the function on the stack and either leaves the rest to `CallTop`,
 * which follows a signature, or passes and returns loose values. A `LuaStack` in each `Call`
 * clears away what is left, even when an error is thrown.
 */
#include "engine/lua/LuaFunction.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/lua/Crossing.h"
#include "engine/lua/LuaLink.h"

namespace Engine
{
static const auto description = Describe<LuaFunction, Callable>("Engine.LuaFunction");

Delegate<void()> LuaFunction::OnClosed;

bool LuaFunction::IsOpen() const
{
    if (mReference->IsOpen()) return true;
    // Set before anyone is told, so a listener that calls this function again isn't told twice.
    // The flag belongs to this object, not to the environment.
    if (std::exchange(mHasToldOfItsEnd, true)) return false;
    if (OnClosed) OnClosed();
    else Console::Error("a Lua function was called after its environment had been closed");
    return false;
}

void LuaFunction::Call(const Signature &aSignature, void *const *aArguments, void *aResult) const
{
    if (!IsOpen()) return;
    // Pushed only to learn the state and popped at once: `LuaStack` has to note the height without
    // the function and make room before the real push.
    lua_State *state = mReference->Push();
    lua_pop(state, 1);
    const LuaStack stack(state, int(aSignature.Parameters.size()) + LUA_MINSTACK);
    mReference->Push();
    CallTop(state, aSignature, aArguments, aResult);
}

void LuaFunction::CallTop(lua_State *aState, const Signature &aSignature, void *const *aArguments, void *aResult)
{
    // `result` starts as the function's own index, because `CallProtected` puts the first result
    // where the function stood.
    int count = 0, result = lua_gettop(aState);
    for (size_t i = 0; i < aSignature.Parameters.size(); ++i)
    {
        const Parameter &parameter = aSignature.Parameters[i];
        if (parameter.Pass == EPass::OUT) continue;
        void *reference = aArguments[i];
        Push(aState, *parameter.Type, parameter.Pass == EPass::REFERENCE ? &reference : aArguments[i]);
        ++count;
    }

    // Results come in the order of the result itself and the out values.
    const bool answers = aSignature.Result.Type->Kind != EKind::NONE;
    // Each parameter that wasn't passed is an out value. With a result, one plain and two out
    // parameters, that is 1 + 3 - 1 = 3; Lua fills up with nil or drops what is too much.
    const int results = int(answers) + int(aSignature.Parameters.size()) - count;
    CallProtected(aState, count, results);
    auto take = [&](const Type &aType, void *aTarget)
    {
        // Nil leaves the target as the caller set it, so a script may return fewer values than the
        // signature has.
        if (!lua_isnil(aState, result) && !Read(aState, result, aType, aTarget))
            throw LuaError("a Lua function gave " + Found(aState, result) + " in place of " + Wanted(aType));
        ++result;
    };
    if (answers) take(*aSignature.Result.Type, aResult);
    for (size_t i = 0; i < aSignature.Parameters.size(); ++i)
        if (aSignature.Parameters[i].Pass == EPass::OUT) take(*aSignature.Parameters[i].Type, aArguments[i]);
}

std::vector<Value> LuaFunction::Call(const std::vector<Value> &aArguments) const
{
    if (!IsOpen()) return {};
    lua_State *state = mReference->Push();
    lua_pop(state, 1);
    const LuaStack stack(state, int(aArguments.size()) + LUA_MINSTACK);
    mReference->Push();
    for (const Value &argument : aArguments) Push(state, argument);
    CallProtected(state, int(aArguments.size()), LUA_MULTRET);

    std::vector<Value> results;
    for (int i = stack.Top() + 1, top = lua_gettop(state); i <= top; ++i) results.push_back(ReadValue(state, i));
    return results;
}

bool LuaFunction::Equals(const Callable &aOther) const
{
    const auto *other = dynamic_cast<const LuaFunction *>(&aOther);
    // Compares what the references mean, so two objects made separately from one script function
    // are equal.
    return other && *mReference == *other->mReference;
}
}
