#pragma once

#include <chrono>
#include <cstdint>
#include <lua.hpp>
#include <string>
#include <unordered_map>
#include <vector>

namespace Native
{
/// Counts the calls of a Lua environment's functions and times them, coroutines included. Costs nothing while stopped.
class Profiler
{
public:
    /// Gives the environment its profiler, which stays in its registry.
    static void Open(lua_State *aState);
    static Profiler &Of(lua_State *aState);

    explicit Profiler(lua_State *aState);
    Profiler(const Profiler &) = delete;

    /// Forgets what it counted before. Functions count when they are called from then on. A Lua error if a debugger
    /// watches the scripts.
    void Start(lua_State *aState);
    void Stop(lua_State *aState);

    /// A line for each function, the one that took most time itself first. Also while it runs.
    std::string Report();

private:
    /// In nanoseconds that scripts ran, without the profiler's own work.
    using Time = int64_t;
    struct Function
    {
        std::string Name;
        int64_t Calls = 0;
        Time Own = 0, Total = 0;
    };
    struct Call
    {
        /// Tells the place on Lua's stack.
        const void *Level;
        Function *Callee;
        Time Begin;
        /// Not within another call of the same function.
        bool IsOutermost;
        /// The coroutine that this call runs, if any.
        lua_State *Resumed;
    };
    /// A coroutine with those of its calls that have not ended. Its clock stands while it waits.
    struct Coroutine
    {
        std::vector<Call> Calls;
        std::unordered_map<const Function *, int> Depths;
        Time Waited = 0, WaitsSince = -1;

        Time Clock(Time aNow) const { return (WaitsSince < 0 ? aNow : WaitsSince) - Waited; }
    };
    struct Key
    {
        const void *Source;
        int64_t Place;
        bool operator==(const Key &) const = default;
    };
    struct KeyHash
    {
        size_t operator()(const Key &aKey) const { return size_t(aKey.Source) * 31 + size_t(aKey.Place); }
    };

    static void OnEvent(lua_State *aState, lua_Debug *aEvent);
    void Advance();
    void Enter(lua_State *aState, lua_Debug *aEvent);
    void Leave(lua_State *aState, const void *aLevel);
    void EndCall(Coroutine &aCoroutine);
    /// Of the function on top of the stack.
    Function &FunctionOf(lua_State *aState, lua_Debug *aEvent);
    lua_State *ResumedBy(lua_State *aState, lua_Debug *aEvent) const;

    /// `coroutine.resume`, and what the functions of `coroutine.wrap` are inside.
    lua_CFunction mResume = nullptr, mWrapped = nullptr;
    bool mIsRunning = false;
    std::unordered_map<Key, Function, KeyHash> mFunctions;
    std::unordered_map<lua_State *, Coroutine> mCoroutines;
    Function *mCurrent = nullptr;
    std::chrono::steady_clock::time_point mLast;
    Time mNow = 0;
};
}
