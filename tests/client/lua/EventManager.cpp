#include "engine/core/Files.h"
#include "engine/core/Value.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(EventManager, CallsListenersInTheirOrder)
{
    LuaEnvironment lua;
    lua.Run(Files::ReadText(Source("content/Lua/Framework/EventManager.lua")), "EventManager");
    lua.Run(R"lua(
        function add(owner, word) -- from one line, as a page that adds its listener at each opening
            eventManager:AddListener("tide", owner, function(about) heard = heard .. word .. about .. " " end)
        end
        function send(about)
            heard = ""
            eventManager:SendEvent("tide", about)
            return heard
        end
        for i = 1, 20 do add("page" .. i, i == 7 and "seven" or "") end)lua",
            "test");
    const auto send = [&](const std::string &aScript)
    { return lua.Run(aScript + " return send('.')", "test").front().ToText(); };
    std::string others;
    for (int i = 10; i <= 20; ++i) others += ". ";
    EXPECT_EQ(send("eventManager:RemoveListeners('page2')"), ". . . . . seven. . . " + others);
    EXPECT_EQ(send("for i = 3, 20 do eventManager:RemoveListeners('page' .. i) end add('page1', 'again')"), "again. ");
    EXPECT_EQ(send("eventManager:AddListener('tide', 'page1', function() heard = heard .. 'too ' end)"), "again. too ");
    // One event can be left alone.
    const std::string leave = "add('page2', 'still') eventManager:AddListener('ebb', 'page1', send)";
    EXPECT_EQ(send(leave + " eventManager:AddListener('tide', 'page1', nil)"), "still. ");
    EXPECT_EQ(lua.Run("eventManager:SendEvent('ebb', '!') return heard", "test").front().ToText(), "still! ");
    lua.Run("eventManager:RemoveListeners('page2')", "test");
    const ExpectedLine slip("AddListener was given no function, nor was there one to end: is its name right?");
    lua.Run("return eventManager:AddListener('tide', 'page2', misspelt)", "test");
    EXPECT_THROW(lua.Run("add(nil, 'lost')", "test"), LuaError) << "it would never end";
    // They come and go amid an event: who has gone hears no more of it, who comes hears the next one.
    const std::string amid = R"lua(
        eventManager:RemoveListeners("page1")
        eventManager:AddListener("tide", "first", function(about)
            eventManager:RemoveListeners("last")
            eventManager:RemoveListeners("first")
            add("new", "new")
            if about == "." then heard = heard .. send("!") .. "within " end
        end)
        add("middle", "middle")
        add("last", "last"))lua";
    EXPECT_EQ(send(amid), "middle! new! within middle. ");
    EXPECT_EQ(send(""), "middle. new. ");
    // One that fails ends neither the event for all others nor the script that sends it.
    const ExpectedLine failed("a leak");
    EXPECT_EQ(send("eventManager:AddListener('tide', 'middle', function() error('a leak') end) add('late', 'late')"),
              "middle. new. late. ");
}
