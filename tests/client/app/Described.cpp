/*
 * Lists the members of all known classes as a Lua table and packs it with a script that misuses
 * them one after another. The client runs that package as a program of its own, so a crash shows
 * as its status and doesn't end the tests. Errors raised in Lua are expected; what counts is that
 * the client survives them and that its output is the single line "done".
 */
#include "engine/core/Files.h"
#include "engine/core/Type.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>
#include <map>

using namespace Engine;

namespace
{
/// What scripts can reach: `{ { "Engine.Button", "Press", "IsPressed" }, ... }`.
std::string Described()
{
    std::string text = "return {\n";
    // Sorted by name, so that the table and the order of the calls don't depend on how the classes
    // are kept.
    const std::map<std::string_view, const Class *> inOrder(Class::Known().begin(), Class::Known().end());
    for (const auto &[name, type] : inOrder)
    {
        text.append("{ \"").append(name).append("\"");
        // These are the class's own members; inherited ones stand under the base that has them.
        for (const Member &member : type->Members)
            if (member.Kind != EMember::CONSTANT) text.append(", \"").append(member.Name).append("\"");
        text += " },\n";
    }
    return text + "}\n";
}

// Takes ten classes a turn and tries each member on the class, on a new object and on a destroyed
// one. Functions are called with and without their holder, each value paired with the next and the
// last with the first; anything else is written and then put back. An error passes if it begins
// with a Lua file and line, otherwise it is printed and spoils the output. `isFirst` lets the
// callback repeat the misuse once for a member, which would otherwise go on without end. The count
// of members guards against a list that came out too short.
constexpr const char *SCRIPT = R"lua(
local classes = require("Game.Classes")
local skipped = { -- what ends the game, or changes files
    ["Engine.Application.Quit"] = true, ["Platform.quit"] = true, ["SDK.QuillMarkSDKManager.Quit"] = true,
    ["Quillmark.Vesper.AppHost"] = true, ["Quillmark.Vesper.VesperApp"] = true, ["Quillmark.Game.App"] = true,
    ["Quillmark.Public.App"] = true, ["Quillmark.Vesper.ExportJsonApp"] = true,
    ["Quillmark.Framework.FileUtils"] = true, ["Quillmark.Utils.FileUtils"] = true,
    ["Quillmark.RuntimeConsoleLite.LogicConsoleCmdHandler.ClearDiskAndQuit"] = true,
}
local members = 0

local function try(action, ...)
    local ok, why = pcall(action, ...)
    if not ok and not tostring(why):find("^[%w/]+%.lua:%d+: .") then print("An error without its place: " .. tostring(why)) end
end
local function call(holder, name, ...) local _ = holder[name](...) end
local function write(holder, name, value) holder[name] = value end

local function new(class)
    local ok, thing = pcall(function() return Engine.SceneObject("Thing"):Add(class) end)
    if not ok then ok, thing = pcall(class) end
    if not ok then ok, thing = pcall(function() return class.Instance end) end
    return ok and thing or nil
end

local ended = Engine.SceneObject("Ended")
ended:DestroyNow()
local isFirst
local function misuse(class, name)
    local values = { true, -1, 2.5, 2147483647, 1e300, 0/0, "Thing", "", {}, { 1, "a" }, ended, class, io.stdout,
                     Engine.SceneObject("Other"), Engine.Vector3(1, 0/0, 2), new(class),
                     function() -- a callback that does the same, once
                         if isFirst then isFirst = false misuse(class, name) end
                     end }
    for _, holder in ipairs({ class, new(class) or ended, ended }) do
        local ok, member = pcall(function() return holder[name] end)
        if ok and type(member) == "function" then
            try(call, holder, name)
            try(call, holder, name, holder)
            for i = 1, #values do
                local value, other = values[i], values[i % #values + 1]
                try(call, holder, name, value, other, other, other)
                try(call, holder, name, holder, value, value, value, value)
                try(call, holder, name, holder, other, value)
            end
        else
            try(write, holder, name, nil)
            for i = 1, #values do try(write, holder, name, values[i]) end
            try(write, holder, name, member)
        end
    end
end

local function tableOf(name)
    local found = _G
    for part in name:gmatch("[^.]+") do found = found[part] end
    return found
end

local next = 0
return {
    onInit = function() end,
    onDestroy = function() end,
    start = function()
        Engine.Frame.On(Engine.EPhase.ANIMATION, function() -- which goes on whatever becomes of the game
            for _ = 1, 10 do
                next = next + 1
                local class = classes[next]
                if not class then
                    print(members > 1500 and "done" or "only " .. members)
                    return Engine.Application.Quit()
                end
                for i = 2, #class do
                    if not skipped[class[1]] and not skipped[class[1] .. "." .. class[i]] then
                        members, isFirst = members + 1, true
                        misuse(tableOf(class[1]), class[i])
                    end
                end
            end
        end)
    end,
})lua";
}

TEST(Described, MembersStandWhateverScriptsGiveThem)
{
    const Folder folder;
    // The scripts are replaced in a copy, which leaves the real content as it is.
    std::filesystem::copy(Source("content"), folder / "content", std::filesystem::copy_options::recursive);
    Files::Write(folder / "content/Lua/Game/Classes.lua", Described());
    Files::Write(folder / "content/Lua/Game/LuaApp.lua", SCRIPT);
    EXPECT_EQ(RunProgram("pack", {folder / "content", folder / "package"}).Status, 0);
    // The client inherits the working directory, so files made under relative names land in the
    // test's folder. It is put back afterwards for the tests that follow.
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder / ""); // some members make files
    // The script quits after the last class; the frames only bound a run that doesn't get there.
    const Outcome outcome = RunProgram(
        "vesper", {"--package", folder / "package", "--data", folder / "data", "--headless", "--frames", "1000"});
    std::filesystem::current_path(before);
    // Shows the end of the errors, at most 5000 characters: of 12000 it starts at 7000, of 300 at
    // 0, so the subtraction can't go below zero.
    EXPECT_EQ(outcome.Status, 0) << outcome.Errors.substr(outcome.Errors.size() -
                                                          std::min<size_t>(outcome.Errors.size(), 5000));
    EXPECT_EQ(outcome.Output, "done\n");
}
