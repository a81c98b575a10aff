/*
 * Plays a one-page game on screens of several shapes and checks that the page fills the picture,
 * keeps clear of a notch and shows the text for upright or lying. The test writes the content,
 * packs it and prepares the platform's settings before the game begins. The checks then run as a
 * Player's steps inside the running game, so their order is the order of events: start, restart,
 * turn, new reference size, quit.
 */
#include "engine/render/Screen.h"
#include "client/app/Game.h"
#include "client/app/VesperApp.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Files.h"
#include "engine/render/Surface.h"
#include "tests/client/app/Player.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::UI::UIProxy;
using Quillmark::Vesper::VesperApp;
namespace fs = std::filesystem;

TEST(Screen, SuitsGamesOfOtherSizes)
{
    const Folder folder;
    const fs::path content = folder / "content";
    for (const char *part : {"Lua/Init.lua", "Lua/Framework", "Resources", "misc"})
    {
        // fs::copy makes no missing parent folders, so Lua must exist before Lua/Init.lua can be
        // copied into it.
        fs::create_directories((content / part).parent_path());
        fs::copy(Source("content/") + part, content / part, fs::copy_options::recursive);
    }
    const std::string usual = "[1280, 720]";
    std::string scene = Files::ReadText(content / "Resources/start.scene");
    // The canvas sizes expected below follow from this reference: 1920 x 1080 when the screen
    // lies, 1080 x 1920 when it is upright.
    Files::Write(content / "Resources/start.scene", scene.replace(scene.find(usual), usual.size(), "[1920, 1080]"));
    Files::Write(content / "Lua/Config/uiPageConfig.lua",
                 "return { { name = 'Bay', res_path = 'Bay', lua_class_path = 'UI.Bay' } }");
    Files::Write(content / "Assets/GameResources/UI/Objtpls/Bay.objtpl", R"({
        "name": "Bay", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
        "components": [{ "type": "Quillmark.UI.UILuaPage", "keyList": ["bay", "ship"],
                         "valueList": ["@Bay:Engine.RectTransform", "@Ships/Ship:Engine.Label"] }],
        "children": [
            { "name": "Bay", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] } },
            { "name": "Ships", "rect": { "SizeDelta": [200, 400] },
              "components": [{ "type": "Engine.VerticalGroup", "ControlsWidth": true, "ControlsHeight": true }],
              "children": [{ "name": "Ship", "rect": { "SizeDelta": [0, 0] }, "components": [{ "type": "Engine.Label" }] }] }] })");
    Files::Write(content / "Lua/UI/Bay.lua", R"lua(
        local Screen = require("Framework.Screen")
        return { Init = function(self, page, widgets)
            Screen.follow(self, function() Screen.fill(widgets.bay) end)
            Screen.follow(self, function(isUpright)
                Screen.write(widgets.ship, isUpright and "The Upright Ada" or "The Ada who lies down", 44)
            end)
        end })lua");
    Files::Write(content / "Lua/Game/LuaApp.lua", R"lua(
        return { onInit = function() end, onDestroy = function() end, update = function() end,
            start = function() Quillmark.UI.UIItemManager.Ins:OpenPage(1) end })lua");
    const Outcome packed = RunProgram("pack", {content, folder / "package"});
    ASSERT_EQ(packed.Status, 0) << packed.Errors;
    std::string settings = Files::ReadText(Source("sdk/settings.json"));
    const std::string clear = "\"leftDangerWidth\": 0";
    // With 9 on the left, the page has to begin at pixel 9, while the Bay inside it still has to
    // reach pixel 0.
    Files::Write(folder / "sdk.json", settings.replace(settings.find(clear), clear.size(), "\"leftDangerWidth\": 9"));
    setenv("VESPER_SDK", (folder / "sdk.json").c_str(), 1);

    const auto look = [](const Vector2 &aSize, const std::string &aShip)
    {
        // Gives true even when an expectation fails, so the failure is reported and the later
        // steps still run.
        const auto compare = [=]
        {
            EXPECT_EQ(Player::Find("UIBaseRoot/Canvas")->MakeRect().Size(), aSize);
            const std::vector<Vector3> corners = Player::Find("Main/Bay/Bay")->MakeRect().Corners();
            const Camera *camera = Canvas::CameraAt(*Player::Find("Main/Bay"));
            EXPECT_NEAR(ScreenPoint::FromWorld(corners[0], camera).x, 0, 0.1) << "a gap beside the notch";
            EXPECT_NEAR(ScreenPoint::FromWorld(corners[2], camera).x, Screen::Width(), 0.1);
            const Vector3 page = Player::Find("Main/Bay")->MakeRect().Corners()[0];
            EXPECT_NEAR(ScreenPoint::FromWorld(page, camera).x, 9, 0.1) << "it keeps clear of the notch";
            const Label &ship = *Player::Find("Main/Bay/Ships/Ship")->Get<Label>();
            EXPECT_EQ(ship.Text(), aShip);
            // The column Ships is 200 wide. Both texts have to fit into it, and the next line
            // keeps them from passing by being shrunk to nothing.
            EXPECT_LE(ship.PreferredWidth(), 200);
            EXPECT_GT(ship.Size(), 10);
            return true;
        };
        return Player::InTurn({[] { return Player::Find("Main/Bay") != nullptr; }, Player::Wait(2), compare});
    };
    // Each screen has the proportions of its reference, so the canvas measures exactly that: 180 x
    // 320 is a sixth of 1080 x 1920, and 320 x 180 is a fifth of 1600 x 900.
    const Vector2 upright(1080, 1920), lying(1920, 1080);
    // After RestartGame, a step waits until the page is gone. Without it, the next look could find
    // the old page and pass before the new game has opened its own.
    const Player player({
        look(upright, "The Upright Ada"),
        [] { return VesperApp::Instance()->RestartGame(), true; },
        [] { return !Player::Find("Main/Bay"); },
        look(upright, "The Upright Ada"),
        [] { return Surface::Current()->Resize(320, 180), true; },
        look(lying, "The Ada who lies down"),
        [] { return UIProxy::Instance()->canvasScaler->Reference = Vector2(1600, 900), true; },
        look({1600, 900}, "The Ada who lies down"),
        [] { return Application::Quit(), true; },
    });
    fs::create_directory(folder / "data");
    Game({.Package = folder / "package",
          .Data = folder / "data",
          .Headless = true,
          .Width = 180,
          .Height = 320,
          .Frames = 2000})
        .Run();
    unsetenv("VESPER_SDK");
    // Run also returns when the 2000 frames are used up, so only this tells whether the steps were
    // all reached.
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
