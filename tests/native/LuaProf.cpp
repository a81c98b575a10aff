/*
 * Lets Lua functions use up known amounts of processor time under the profiler and compares its
 * report with them. Scripts start and stop the profiler, read a function's line with figures and
 * check it with expect, which the fixture defines beforehand. Lower bounds are loose, and upper
 * ones are given where waiting or a tail call must not be counted.
 */
#include "Module.h"

#include "engine/core/Delegate.h"

#include <chrono>
#include <ctime>
#include <thread>

namespace
{
class LuaProf : public ModuleTest
{
protected:
    LuaProf() : ModuleTest("luaprof", "luaopen_luaprof")
    {
        mLua.Globals().Set("clock", Engine::Delegate<double()>(&ThreadClock));
        // The work spins until the thread's own clock has moved on, as sleeping would use no
        // processor time. The clock is looked at once in 100,000 turns, so it may run over a
        // little. With a least value of 12, expect accepts 9.6 ms and more, but the number of
        // calls must fit exactly.
        mLua.Run(R"lua(
            function work(milliseconds)
                local till = clock() + milliseconds / 1000
                repeat for _ = 1, 100000 do end until clock() >= till
            end

            -- A function's own and total milliseconds and its calls, from its line of the report.
            function figures(name)
                for line in luaprof.report():gmatch("[^\n]+") do
                    local own, total, calls, found = line:match("^%s*(%S+)%s+(%S+)%s+(%S+)  (%S+)")
                    if found == name then return tonumber(own), tonumber(total), tonumber(calls) end
                end
                error(name .. " is not in the report:\n" .. luaprof.report())
            end
            -- Others use this machine too, so it may take longer than the work; little less, as the profiler's own time
            -- is not in it.
            function expect(name, least, calls, most)
                local _, total, found = figures(name)
                assert(total >= least * 0.8 and total < (most or math.huge) and found == calls,
                       name .. ": " .. total .. " ms in " .. found .. " calls")
            end
        )lua",
                 "figures");
    }

private:
    /// In seconds. A sanitizer's threads work too, so the whole program's time would say little.
    static double ThreadClock()
    {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    }
};
}

TEST_F(LuaProf, TellsOwnTimeFromTotal)
{
    // The leaf runs 3 times for 4 ms: directly, from tail and from deep, hence 12. Going from 9
    // down to 0 makes 10 calls of deep around one leaf. With two failing calls of 1 ms, branch
    // comes to 14. A tail call gives up its frame, so the leaf's time must not go to tail, which
    // stays below 4 ms. The second branch() runs after the stop and would double the calls if it
    // counted; a new start empties the report.
    Run(R"lua(
        local function leaf() work(4) end
        local function tail() return leaf() end
        local function deep(n) if n > 0 then deep(n - 1) else leaf() end end
        local function fail() work(1)  error("out") end
        local function try() fail() end
        local function branch() leaf()  tail()  deep(9)  pcall(try)  pcall(try) end

        luaprof.start()
        branch()
        luaprof.stop()
        branch()

        expect("leaf", 12, 3)
        expect("deep", 4, 10)
        expect("fail", 2, 2)
        expect("branch", 14, 1)
        expect("tail", 0, 1, 4)
        local own, total = figures("branch")
        assert(own < total / 4, own .. " of " .. total)
        assert(luaprof.report():find("deep test:%d+\n") and luaprof.report():find("pcall [C]", 1, true))

        luaprof.start()
        luaprof.stop()
        assert(not luaprof.report():find("leaf"))
    )lua");
}

TEST_F(LuaProf, FollowsCoroutines)
{
    // Two coroutines take 3 steps each and the later one 2: 8 steps of 2 ms make 16. The first
    // coroutine entered routine before the start, so only the other two calls of it count, with 6
    // + 4 = 10 ms. The 300 ms of work pass while the coroutines wait and must not be added to
    // yield or routine. Resuming the running coroutine fails and must not upset the records.
    Run(R"lua(
        local function step() work(2) end
        local function routine() while true do step()  coroutine.yield() end end
        local function begin() routine() end
        local before, wrapped = coroutine.create(begin), coroutine.wrap(begin)
        coroutine.resume(before)

        luaprof.start()
        assert(not coroutine.resume(coroutine.running()) and not coroutine.resume(coroutine.running()))
        for _ = 1, 3 do coroutine.resume(before)  wrapped() end
        local later = coroutine.create(begin)
        coroutine.resume(later)
        work(300)                       -- while they wait
        coroutine.resume(later)

        expect("step", 16, 8)
        expect("yield", 0, 8, 300)
        expect("routine", 10, 2, 300)
        luaprof.stop()
        coroutine.resume(before)
        expect("step", 16, 8)
    )lua");
}

TEST_F(LuaProf, LeavesOutTheTimeBetweenCallsOfTheHost)
{
    // One function ends by an error and the other normally, with a second of sleep between them.
    // The two calls of work make about 2 ms; with the pause it would be over 1000.
    Run("function update() work(1)  error('out') end  function draw() work(1) end  luaprof.start()");
    const auto update = mLua.Globals().Get<Engine::Delegate<void()>>("update");
    const auto draw = mLua.Globals().Get<Engine::Delegate<void()>>("draw");
    EXPECT_THROW(update(), Engine::LuaError);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    draw();
    Run("luaprof.stop()  local _, total = figures('work')  assert(total >= 1.8 and total < 1000, total)");
}

TEST_F(LuaProf, KeepsOffDebuggers)
{
    // Lua keeps one hook for a thread, so starting would push out the one that is set. Calling
    // sethook without arguments removes it again.
    Run("debug.sethook(function() end, 'l')");
    ExpectErrors({{"luaprof.start()", "a debugger is watching"}});
    Run("debug.sethook()");
}
