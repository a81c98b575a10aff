/*
 * Counts and times Lua functions by a hook on calls and returns. OnEvent passes calls to Enter and
 * returns to Leave; both use Advance to charge the time since the last event to the function that
 * was running, then update the list of open calls kept for each coroutine. EndCall closes a call
 * and adds to its function's total. The time is mNow, which leaves out the hook's own work because
 * OnEvent sets mLast again at its end. Open must come before Of, which looks the profiler up in
 * the registry.
 */
#include "native/modules/Profiler.h"

#include "native/modules/LuaClass.h"

#include <algorithm>
#include <cstdio>

namespace Native
{
namespace
{
using Clock = std::chrono::steady_clock;

constexpr LuaClass<Profiler> PROFILER{"profiler"};
constexpr char PLACE = 0; // its address is the key in the registry

lua_State *MainThread(lua_State *aState)
{
    // The thread may be used after it is popped, as the registry keeps it alive.
    lua_rawgeti(aState, LUA_REGISTRYINDEX, LUA_RIDX_MAINTHREAD);
    lua_State *main = lua_tothread(aState, -1);
    lua_pop(aState, 1);
    return main;
}

/// What tells two functions apart that are the same C function inside: a binding's pointer to what it calls.
int64_t Bound(lua_State *aState)
{
    // A function without upvalues pushes nothing, so there is nothing to pop either.
    if (!lua_getupvalue(aState, -1, 1)) return 0;
    const void *pointer = lua_islightuserdata(aState, -1) ? lua_touserdata(aState, -1) : nullptr;
    lua_pop(aState, 1);
    return reinterpret_cast<int64_t>(pointer);
}
}

void Profiler::Open(lua_State *aState)
{
    PROFILER.Open(aState);
    PROFILER.Push(aState, aState);
    lua_rawsetp(aState, LUA_REGISTRYINDEX, &PLACE);
}

Profiler &Profiler::Of(lua_State *aState)
{
    lua_rawgetp(aState, LUA_REGISTRYINDEX, &PLACE);
    Profiler &profiler = PROFILER.At(aState, -1);
    lua_pop(aState, 1);
    return profiler;
}

Profiler::Profiler(lua_State *aState)
{
    // The stack must end as it began: LuaClass::Push has its new userdata on top while this runs
    // and then gives the metatable to what lies there.
    const int top = lua_gettop(aState);
    luaL_getsubtable(aState, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    if (lua_getfield(aState, -1, LUA_COLIBNAME) == LUA_TTABLE)
    {
        lua_getfield(aState, -1, "wrap");
        lua_getfield(aState, -2, "resume");
        mResume = lua_tocfunction(aState, -1);
        // Calls wrap with resume as the function to be wrapped, which runs nothing. All functions
        // that wrap makes share one C function inside, and ResumedBy knows them by it.
        lua_call(aState, 1, 1);
        mWrapped = lua_tocfunction(aState, -1);
    }
    lua_settop(aState, top);
}

void Profiler::Start(lua_State *aState)
{
    lua_State *main = MainThread(aState);
    const lua_Hook other = lua_gethook(main);
    if (other && other != OnEvent) luaL_error(aState, "a debugger is watching the scripts");
    // Open calls and mCurrent point into mFunctions, so all of these are emptied together.
    mFunctions.clear();
    mCoroutines.clear();
    mCurrent = nullptr;
    mNow = 0;
    mIsRunning = true;
    // A hook belongs to a single coroutine. Those that already exist get theirs in Enter when they
    // are resumed; new ones inherit it from the coroutine that makes them.
    for (lua_State *state : {main, aState}) lua_sethook(state, OnEvent, LUA_MASKCALL | LUA_MASKRET, 0);
    mLast = Clock::now();
}

void Profiler::Stop(lua_State *aState)
{
    mIsRunning = false; // other coroutines take their hooks off when they run again
    for (lua_State *state : {MainThread(aState), aState})
        if (lua_gethook(state) == OnEvent) lua_sethook(state, nullptr, 0, 0);
}

void Profiler::OnEvent(lua_State *aState, lua_Debug *aEvent)
{
    Profiler &profiler = Of(aState);
    if (!profiler.mIsRunning)
    {
        lua_sethook(aState, nullptr, 0, 0);
        return;
    }
    // Tail calls arrive as an event of their own and go to Enter with the ordinary ones.
    if (aEvent->event == LUA_HOOKRET) profiler.Leave(aState, aEvent->i_ci);
    else profiler.Enter(aState, aEvent);
    profiler.mLast = Clock::now();
}

void Profiler::Advance()
{
    const Time passed = std::chrono::nanoseconds(Clock::now() - mLast).count();
    mNow += passed;
    // Before the first call after Start no function is known to run, so mNow moves on but nobody
    // is charged.
    if (mCurrent) mCurrent->Own += passed;
}

void Profiler::Enter(lua_State *aState, lua_Debug *aEvent)
{
    Coroutine &coroutine = mCoroutines[aState];
    lua_Debug caller;
    // The caller's record marks its place on the stack. There is none if the host made the call.
    const void *level = lua_getstack(aState, 1, &caller) ? caller.i_ci : nullptr;
    if (!level && !coroutine.Calls.empty()) // an error ended all these, and the host went on for a while
    {
        while (!coroutine.Calls.empty()) EndCall(coroutine);
        // The calls above closed at the time of the last event. With no current function, Advance
        // now charges the host's time to none.
        mCurrent = nullptr;
    }
    // Must come before the current function changes, as this time belongs to the one that ran
    // until now.
    Advance();
    // Calls that an error ended, or a tail call, don't return.
    while (!coroutine.Calls.empty() && coroutine.Calls.back().Level != level) EndCall(coroutine);

    lua_getinfo(aState, "Sf", aEvent); // pushes the function
    // FunctionOf and ResumedBy both look at the function on top of the stack, so it is popped only
    // after them.
    Function &function = FunctionOf(aState, aEvent);
    ++function.Calls;
    lua_State *resumed = ResumedBy(aState, aEvent);
    lua_pop(aState, 1);
    if (resumed)
    {
        if (!lua_gethook(resumed)) lua_sethook(resumed, OnEvent, LUA_MASKCALL | LUA_MASKRET, 0);
        // `coroutine` stays valid even if this adds an entry, as an unordered_map doesn't move its
        // elements when it grows.
        Coroutine &other = mCoroutines[resumed];
        // Takes the wait out of the coroutine's clock. If it waited from 300 to 500, Waited grows
        // by 200, and at 650 its clock shows 450.
        if (other.WaitsSince >= 0) other.Waited += mNow - std::exchange(other.WaitsSince, -1);
    }
    // Only the outermost of nested calls adds to Total, so a recursive function's time isn't
    // counted twice.
    const bool isOutermost = coroutine.Depths[&function]++ == 0;
    coroutine.Calls.push_back({aEvent->i_ci, &function, coroutine.Clock(mNow), isOutermost, resumed});
    mCurrent = &function;
}

void Profiler::Leave(lua_State *aState, const void *aLevel)
{
    Advance();
    Coroutine &coroutine = mCoroutines[aState];
    for (bool isFound = false; !isFound && !coroutine.Calls.empty();)
    {
        // Calls above the returning one were ended by an error and are closed with it. If the
        // level isn't found, the function was called before it could be recorded, and all open
        // records go.
        isFound = coroutine.Calls.back().Level == aLevel;
        EndCall(coroutine);
    }
    mCurrent = coroutine.Calls.empty() ? nullptr : coroutine.Calls.back().Callee;
}

void Profiler::EndCall(Coroutine &aCoroutine)
{
    // A copy, because pop_back destroys the record that is still needed below.
    const Call call = aCoroutine.Calls.back();
    aCoroutine.Calls.pop_back();
    --aCoroutine.Depths[call.Callee];
    if (call.IsOutermost) call.Callee->Total += aCoroutine.Clock(mNow) - call.Begin;

    const auto resumed = mCoroutines.find(call.Resumed);
    if (resumed == mCoroutines.end()) return;
    // With no calls left the coroutine is forgotten. Otherwise it is taken to wait, and its clock
    // stands still from here until Enter sees it resumed.
    if (resumed->second.Calls.empty()) mCoroutines.erase(resumed);
    else resumed->second.WaitsSince = mNow;
}

Profiler::Function &Profiler::FunctionOf(lua_State *aState, lua_Debug *aEvent)
{
    // A C function is known by its address and bound pointer, a Lua function by its source and
    // first line. Closures made from the same piece of Lua code thus count as one function.
    const lua_CFunction native = lua_tocfunction(aState, -1);
    const Key key =
        native ? Key{reinterpret_cast<const void *>(native), Bound(aState)} : Key{aEvent->source, aEvent->linedefined};

    Function &function = mFunctions[key];
    // The name comes from the first call seen; a function that is later called by another name
    // keeps it.
    if (!function.Name.empty()) return function;
    lua_getinfo(aState, "n", aEvent);
    const std::string name = aEvent->name ? aEvent->name : "function"; // what the client calls has no name
    if (native) function.Name = name + " [C]";
    else if (aEvent->linedefined == 0) function.Name = std::string("main chunk ") + aEvent->short_src;
    else function.Name = name + " " + aEvent->short_src + ":" + std::to_string(aEvent->linedefined);
    return function;
}

lua_State *Profiler::ResumedBy(lua_State *aState, lua_Debug *aEvent) const
{
    const lua_CFunction function = lua_tocfunction(aState, -1);
    const char *found = nullptr;
    // The coroutine is the first argument of resume but the first upvalue of a wrapped function.
    // Either call pushes a value only if it returns a name, so a null result leaves nothing to
    // pop.
    if (function && function == mResume) found = lua_getlocal(aState, aEvent, 1);
    else if (function && function == mWrapped) found = lua_getupvalue(aState, -1, 1);
    if (!found) return nullptr;
    lua_State *resumed = lua_tothread(aState, -1);
    lua_pop(aState, 1);
    lua_Debug running; // one that runs already can't be resumed: the call will fail
    // A coroutine that has yielded says so in its status, and one that hasn't begun has no level
    // 0. One that is running has a level without that status.
    const bool isWaiting = resumed && (lua_status(resumed) == LUA_YIELD || !lua_getstack(resumed, 0, &running));
    return isWaiting ? resumed : nullptr;
}

std::string Profiler::Report()
{
    // Begin moves up as the time is added, so nothing counts twice: a call begun at 100 and
    // reported at 400 adds 300, and only 50 more if it ends at 450.
    for (auto &[state, coroutine] : mCoroutines) // what has not ended counts up to now
        for (Call &call : coroutine.Calls)
            if (call.IsOutermost)
                call.Callee->Total += coroutine.Clock(mNow) - std::exchange(call.Begin, coroutine.Clock(mNow));

    std::vector<const Function *> functions;
    for (const auto &[key, function] : mFunctions) functions.push_back(&function);
    std::ranges::sort(functions, std::greater(), &Function::Own);

    std::string report = "    own ms   total ms      calls  function\n";
    for (const Function *function : functions)
    {
        // The figures take 34 characters at their set widths; larger ones have room up to 63.
        char figures[64];
        std::snprintf(figures, sizeof figures, "%10.3f %10.3f %10lld  ", double(function->Own) / 1e6,
                      double(function->Total) / 1e6, static_cast<long long>(function->Calls));
        report += figures + function->Name + "\n";
    }
    return report;
}
}
