/*
 * Runs the modulegen program on a copy of the sources and then plays what it made. One folder
 * holds the copied content and tools, and later the package and the player's data. Modules are
 * generated one after another, with refusals in between, so the number that each gets depends on
 * the order of the calls. The content is then packed, and a headless game opens two of the new
 * pages and closes them again.
 */
#include "client/app/Game.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "tests/client/app/Player.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>
#include <regex>

using namespace Engine;
namespace fs = std::filesystem;

TEST(NewModule, HasAPageAndASectionThatOpen)
{
    const Folder folder;
    for (const char *part : {"content/Lua", "content/Resources", "content/misc", "tools/Scripts-Public"})
    {
        // fs::copy makes the target folder itself but not the folders above it, so content and
        // tools have to be there first.
        fs::create_directories((folder / part).parent_path());
        fs::copy(Source(part), folder / part, fs::copy_options::recursive);
    }
    const auto generate = [&](const char *aName) {
        return RunProgram("modulegen", {"--folder", folder / "tools", "--content", folder / "content", aName});
    };
    fs::remove_all(folder / "content/Lua/Game");
    fs::remove_all(folder / "content/Lua/UI");
    // Two shapes of an empty table, one with a comment and a line break inside and one on a single
    // line: the first module has to be entered into both.
    Files::Write(folder / "content/Lua/Config/uiPageConfig.lua", "return { -- none yet\n}");
    Files::Write(folder / "content/Lua/Config/uiSectionConfig.lua", "return {}");
    const Outcome outcome = generate("Bag");
    EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    EXPECT_NE(outcome.Output.find("Quillmark.UI.UIItemManager.Ins:OpenPage(1)\n"), std::string::npos) << outcome.Output;
    EXPECT_NE(generate("Bag").Errors.find("BagPage.lua is there already"), std::string::npos);
    EXPECT_NE(generate("My Bag").Errors, "");
    EXPECT_NE(generate("bag").Errors.find("Lua/Bag is there already"), std::string::npos)
        << "the client knows both as one";
    // This page file alone has to stop the module Main, and the refusal may leave no Lua folder
    // behind. It is removed afterwards so that it doesn't get into the package.
    const fs::path own = folder / "content/Assets/GameResources/UI/Objtpls/mainpage.objtpl";
    Files::Write(own, "{}");
    EXPECT_NE(generate("Main").Errors.find("mainpage.objtpl is there already"), std::string::npos);
    EXPECT_FALSE(fs::exists(folder / "content/Lua/Main"));
    fs::remove(own);
    // Bag has page 1 and number 4 is passed over, so these get 2, 3, 5 and 6, and Ship is the page
    // 6 that is opened below. The refused names have used up no number.
    for (const char *name : {"Chest", "Map", "Shop", "Ship"}) EXPECT_EQ(generate(name).Status, 0);
    const fs::path look = folder / "tools/Scripts-Public/Lua/ModuleGen/LuaModuleTemplate/PageTemplate.objtpl";
    // Without the word Close in its template, the Crew page has no button of that name, and its
    // entry must come without a leave.
    Files::Write(look, std::regex_replace(Files::ReadText(look), std::regex("Close"), "Back"));
    EXPECT_EQ(generate("Crew").Status, 0);
    const std::string pages = Files::ReadText(folder / "content/Lua/Config/uiPageConfig.lua");
    EXPECT_EQ(pages.find("[4]"), pages.npos) << "it would open in place of messages:\n" << pages;
    EXPECT_NE(pages.find("[6] = { name = \"ShipPage\""), pages.npos) << pages;
    EXPECT_EQ(pages.find("leave", pages.find("CrewPage")), pages.npos) << "a studio's own template has no such button";

    // With the line that was shown, the new page is there; and it closes, also by the back key.
    Files::Write(folder / "content/Lua/Game/LuaApp.lua", R"lua(
        local pages = Quillmark.UI.UIItemManager.Ins
        return { onInit = function() end, onDestroy = function() end, update = function() end,
            start = function()
                require("Framework.Loading").leave()
                pages:OpenPage(6)
                pages:OpenSection(2, pages:OpenPage(1))
            end })lua");
    const Outcome packed = RunProgram("pack", {folder / "content", folder / "package"});
    ASSERT_EQ(packed.Status, 0) << packed.Errors;
    const std::string page = "Main/BagPage/";
    // The player hooks into the frames when it is made, so it must stand before the game runs.
    // Page 6 was opened first and page 1 after it: Close takes away BagPage, and the back key then
    // ShipPage.
    Player player({Player::Read(page + "Panel/Title", "Bag"),
                   Player::Read(page + "obj_SectionRoot/ChestSection/Title", "Chest"),
                   [] { return !Player::Find("Loading"); }, Player::Click(page + "Panel/Close"),
                   [&] { return !Player::Find(page + "Panel"); },
                   [] { return Input::Tell(Stroke{.Key = EKey::ESCAPE}), Input::ReleaseKey(EKey::ESCAPE), true; },
                   [] { return !Player::Find("Main/ShipPage/Panel"); }, [] { return Application::Quit(), true; }});
    fs::create_directories(folder / "data");
    Game({.Package = folder / "package",
          .Data = folder / "data",
          .Headless = true,
          .Width = 320,
          .Height = 180,
          .Frames = 2000})
        .Run();
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
