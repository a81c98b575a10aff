/*
 * Takes the code out of the Markdown pages and tries it, so that the docs can't drift from the
 * program. CodesOf cuts the blocks out, and each test puts some of them into a copy of the
 * content, packs it and runs the client. The first test loads every Lua block and looks up the
 * names in it, the second plays the fight that a page builds, and the third runs a documented
 * trial with the command printed after it.
 */
#include "engine/core/Files.h"
#include "engine/particles/ParticleSystem.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <regex>

using namespace Engine;

namespace
{
struct Code
{
    std::string Language, Text;
};

/// What a page of the docs has one copy, in its order.
std::vector<Code> CodesOf(const std::string &aPage)
{
    const std::string text = Files::ReadText(Source("docs/" + aPage)), fence = "```";
    std::vector<Code> codes;
    // Each round starts at an opening fence and moves on to the closing one, so the next search
    // finds another opening. For "```lua\nx = 1\n```" the language is the 3 characters from 3, the
    // text starts at 7 and the closing fence is at 13. Fences have to come in pairs.
    for (size_t at = text.find(fence); at != text.npos; at = text.find(fence, at + fence.size()))
    {
        const size_t language = at + fence.size(), begin = text.find('\n', at) + 1;
        at = text.find(fence, begin);
        codes.push_back({text.substr(language, begin - 1 - language), text.substr(begin, at - begin)});
    }
    return codes;
}

/// Says what is no Lua, and what it names that isn't there. "..." stands for what readers have themselves.
constexpr const char *SCRIPT = R"lua(
local function check(page, text)
    text = text:gsub("%.%.%.%f[%s]", "")
    local isWhole, why = load(text, "=" .. page)
    if not isWhole and not load("return {" .. text .. "}") then print(why) end
    for path in text:gmatch("%f[%w_.:/\"][%a_][%w_]*%.[%w_.]*[%w_]") do
        local value = _G[path:match("[%w_]+")] and _G
        for part in path:gmatch("[%w_]+") do
            if value == nil or part:lower() == "instance" then break end -- a reader's own, or none until the game runs
            value = value[part]
            if value == nil and not text:find(path .. " =", 1, true) then print(page .. " names " .. path) end
        end
    end
end
return {
    onInit = function() end,
    onDestroy = function() end,
    start = function()
        for _, code in ipairs(require("Game.Codes")) do check(code[1], code[2]) end
        print("done")
    end,
})lua";
}

TEST(Docs, KnowWhatScriptsHave)
{
    const Folder folder;
    std::string codes = "return {\n";
    for (const auto &page : std::filesystem::directory_iterator(Source("docs")))
    {
        const std::string name = page.path().filename();
        if (!name.ends_with(".md")) continue;
        // The long brackets let a block have "]]" of its own. Lua drops the line end right after
        // the opening one, so errors count lines from the block's first.
        for (const Code &code : CodesOf(name))
            if (code.Language == "lua") codes += "{ '" + name + "', [====[\n" + code.Text + "]====] },\n";
    }
    const std::filesystem::path content = folder / "content";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    Files::Write(content / "Lua/Game/Codes.lua", codes + "}\n");
    // Such a block becomes a page file under its own name, which begins right after this text and
    // ends at the next quote. Packing then has to accept it as well.
    const std::string begin = "{\n  \"name\": \""; // of whole pages
    for (const Code &code : CodesOf("pages.md"))
        if (code.Text.starts_with(begin) && code.Text.find("UILuaPage") != std::string::npos)
        {
            const std::string name = code.Text.substr(begin.size(), code.Text.find('"', begin.size()) - begin.size());
            Files::Write(content / ("Assets/GameResources/UI/Objtpls/" + name + ".objtpl"), code.Text);
        }
    Files::Write(content / "Lua/Game/LuaApp.lua", SCRIPT);
    ASSERT_EQ(RunProgram("pack", {content, folder / "package"}).Status, 0);
    // Each complaint prints a line before "done", so the output is equal only if there were none.
    EXPECT_EQ(RunProgram("vesper",
                         {"--package", folder / "package", "--data", folder / "data", "--headless", "--frames", "5"})
                  .Output,
              "done\n");
}

TEST_F(SampleGame, HasAFightWhereItsPageIsFollowed)
{
    // The order on the page matters: the scene comes first, then the script. With a block missing,
    // `at` throws instead of reading past the end.
    const std::vector<Code> codes = CodesOf("fight.md");
    const std::filesystem::path content = mFolder / "content";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    Files::Write(content / "Assets/GameResources/Scene/Fight.objtpl", codes.at(0).Text);
    Files::Write(content / "Lua/Game/LuaApp.lua", codes.at(1).Text);
    ASSERT_EQ(RunProgram("pack", {content, mFolder / "package"}).Status, 0);

    // May only be called once the figure exists, which the first step waits for.
    const auto place = [] { return SceneObject::Find("Fight/Figure")->Transform().LocalPosition(); };
    const auto hold = [](char aKey) { Input::Tell(Stroke{.Key = EKey(aKey)}); };
    Player player({
        [] { return SceneObject::Find("Fight/Figure") != nullptr; },
        [&] { return hold('D'), true; },
        [&, before = Vector3()]() mutable { return std::exchange(before, place()) == place() && before.x > 1; },
        [&]
        {
            EXPECT_LT(place().x, 4) << "he fell off the quay";
            hold('U');
            return true;
        },
        [] { return SceneObject::Find("Fight/Figure/Fire")->Get<ParticleSystem>()->Count() > 5; },
        [] { return Application::Quit(), true; },
    });
    Play(1000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, IsPlayedWithoutHandsOnAnUprightScreen)
{
    const std::filesystem::path content = mFolder / "content", app = content / "Lua/Game/LuaApp.lua";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    const std::string update = "function LuaApp.update(seconds)\n";
    std::string script = Files::ReadText(app);
    // The call goes in right after the function's first line, which has to be in the script
    // exactly so. `require` loads the trial once and gives the same function at every update.
    Files::Write(app, script.insert(script.find(update) + update.size(), "    require(\"Game.Trial\")()\n"));
    const std::vector<Code> codes = CodesOf("debugging.md");
    const auto trial =
        std::ranges::find_if(codes, [](const Code &aCode) { return aCode.Text.starts_with("-- Plays"); });
    // The block after the trial must be its command, as the words below are taken from there.
    ASSERT_NE(trial, codes.end());
    std::vector<std::string> command = {"--package", mFolder / "package"};
    std::istringstream words(std::next(trial)->Text);
    // Keeps the documented words but puts paths into the test's folder and makes the screen a
    // tenth as wide and high. "./run" is dropped because RunProgram is given the program by name.
    for (std::string word; words >> word;)
        if (word == "720x1280") command.push_back("72x128"); // the same shape
        else if (word == "/tmp/trial") command.push_back(mFolder / "data");
        else if (word == "trial.png") command.push_back(mFolder / word);
        else if (word != "./run") command.push_back(word);
    const auto play = [&](const std::string &aTrial)
    {
        Files::Write(content / "Lua/Game/Trial.lua", aTrial);
        EXPECT_EQ(RunProgram("pack", {content, mFolder / "package"}).Status, 0);
        // The second trial would otherwise start with what the first one saved.
        std::filesystem::remove_all(mFolder / "data");
        return RunProgram("vesper", command).Status;
    };
    EXPECT_EQ(play(trial->Text), 0);
    // The same trial with a page name that doesn't turn up has to end with 1, which shows that the
    // 0 above means something.
    EXPECT_EQ(play(std::regex_replace(trial->Text, std::regex("StoryPage"), "Stories")), 1) << "it waits in vain";
}
