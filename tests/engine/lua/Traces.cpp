/*
 * Runs short Lua scripts to check which script line a trace or an error names, inside and outside
 * coroutines. The fixture puts two host functions and a few shorthands into the globals, and the
 * scripts of both tests build on them. One test cuts the first place out of the returned or thrown
 * text, while the other lets Lua's own assert judge, so a failed check there comes out of Run as
 * an error.
 */
#include "engine/core/Console.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
struct LuaTraces : testing::Test
{
    LuaTraces()
    {
        mLua.Globals().Set("where", Delegate<std::string(Value)>([](const Value &) { return Console::ScriptTrace(); }));
        mLua.Globals().Set("ask",
                           Delegate<std::string(Delegate<std::string()>)>([](const auto &aWho) { return aWho(); }));
        // These are globals, so that chunks run later see them. In call, resume puts true before
        // the results, assert passes them all on and select drops the true; after a failed resume,
        // assert raises the message again.
        mLua.Run(R"lua(
            create, wrap, resume, yield = coroutine.create, coroutine.wrap, coroutine.resume, coroutine.yield
            function call(...) return select(2, assert(resume(create(...)))) end
        )lua",
                 "tools");
    }

    /// The first line of the script that its trace names.
    std::string FirstLine(const std::string &aSource)
    {
        std::string trace;
        try
        {
            trace = mLua.Run(aSource, "story").at(0).ToText();
        }
        catch (const LuaError &error)
        {
            trace = error.what();
        }
        // In "story:2: lost" the search for the next colon starts at 6, behind "story:", and ends
        // at 7, which leaves "story:2". Text that doesn't name the chunk comes back whole, so that
        // a failure shows it.
        const size_t place = trace.find("story:");
        return place == trace.npos ? trace : trace.substr(place, trace.find(':', place + 6) - place);
    }

    LuaEnvironment mLua;
};
}

TEST_F(LuaTraces, BeginWhereTheScriptIs)
{
    // Each source has the wanted place on its second line. The brackets around where() and the sum
    // before #assert prevent a tail call, which would take the function's frame and its line off
    // the stack. Unlike error, assert adds no place to its message, so there the line must come
    // from the trace.
    const struct
    {
        const char *Case, *Source;
    } cases[] = {
        {"no coroutine", R"(
            return (where()))"},
        {"a coroutine", R"(return call(function()
            return (where()) end))"},
        {"a wrapped one", R"(return wrap(function()
            return (where()) end)())"},
        {"one in another", R"(return call(function() return wrap(function()
            return (where()) end)() end))"},
        {"one that goes on", R"(local story = wrap(function() yield()
            return (where()) end)
            story()
            return story())"},
        {"once it waits", R"(local story = wrap(function() yield() end) story()
            return (where()))"},
        {"it is an argument", R"(local story = create(function() yield() end) resume(story)
            return (where(story)))"},
        {"the running one is", R"(return call(function()
            return (where(coroutine.running())) end))"},
        {"a callback", R"(return call(function() return ask(function()
            return (where()) end) end))"},
        {"after a callback", R"(return call(function() ask(function() return "" end)
            return (where()) end))"},
        {"an error of the host's", R"(return wrap(function()
            Engine.Console.Warn({}) end)())"},
        {"an error", R"(return wrap(function()
            error("lost") end)())"},
        {"one without a place", R"(return wrap(function()
            return 1 + #assert(false, "lost") end)())"},
        {"in one of several", R"(return wrap(function() return wrap(function()
            return 1 + #assert(false, "lost") end)() end)())"},
        {"of one that has ended", R"(local story = wrap(function() end) story()
            return story())"},
    };
    for (const auto &[name, source] : cases) EXPECT_EQ(FirstLine(source), "story:2") << name;
}

TEST_F(LuaTraces, LeaveWrappedCoroutinesAsLuaHasThem)
{
    // The first sum yields 3 and 1, hence two values, and the second goes on with 3 and 4 to yield
    // 7. An error at level 0 gets no place, so its text must arrive unchanged. outer is resumed
    // while it waits for an inner coroutine, own while it runs.
    mLua.Run(R"lua(
        local function check(got, expected) assert(got == expected, got) end

        local sum = wrap(function(a, b) while true do a, b = yield(a + b, a) end end)
        check(select("#", sum(1, 2)), 2)
        check(sum(3, 4), 7)
        check(wrap(function() end)(), nil)

        local lost = {}
        check(select(2, pcall(wrap(function() error(lost) end))), lost)
        check(select(2, pcall(wrap(function() error("lost", 0) end))), "lost")

        local ended
        pcall(wrap(function()
            local boat <close> = setmetatable({}, { __close = function() ended = true end })
            error("lost")
        end))
        assert(ended)

        local outer -- each is in the other's way
        outer = wrap(function() return wrap(function() return outer() end)() end)
        assert(select(2, pcall(outer)):find("non%-suspended"))
        local own
        own = wrap(function() own() end)
        assert(select(2, pcall(own)):find("^check:%d+: cannot resume"))
        assert(not pcall(wrap, 5))
        local function deep() return 1 + deep() end
        assert(select(2, pcall(wrap(deep))):find("stack overflow"))
    )lua",
             "check");
}
