/*
 * Plays the sample game with its debug panel, by steps of a Player that tap, drag and run Lua. A
 * step gives false until its thing can be done, and the next frame tries it again. C++ and the
 * scripts share the Lua globals, where one step leaves values for a later one. The tests cover the
 * panel in use and across a restart, script calls in odd orders and with missing arguments, and
 * the recorded costs of the screens, which are checked against draw calls counted beside them.
 */
#include "client/console/UtilsConsole.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Time.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Screen.h"
#include "engine/render/Surface.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

#include <sstream>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Tools::UtilsConsole;

namespace
{
Player::Step Script(const std::string &aScript)
{
    return [=]
    {
        LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
        return true;
    };
}

/// Until the scripts say so.
Player::Step Hold(const std::string &aCondition)
{
    return [=]
    {
        LuaTable globals = LuaGlobalState::Globals();
        // aCondition has to be an expression, since it is assigned to the global held and read
        // back from there. Each try overwrites held.
        LuaGlobalState::Instance().LuaEnv()->Run("held = " + aCondition, "test");
        return globals.Get<bool>("held");
    };
}

// Finds the button by the text of its label, which must be the button's direct child. Null while
// the panel is closed, as its list isn't found then, and also before the shortcut has been added.
SceneObject *Shortcut(const std::string &aLabel)
{
    const SceneObject *list = SceneObject::Find("UtilsConsole/content/shortcuts/list");
    if (!list) return nullptr;
    for (const Label *label : list->GetAllBelow<Label>())
        if (label->Text() == aLabel) return &label->Transform().Parent()->Owner();
    return nullptr;
}

// Taps the screen where the button is, so the tap goes through the input like a finger's. While
// there is no such button, the step stays undone and is tried again.
Player::Step Press(const std::string &aLabel)
{
    return [=]
    {
        SceneObject *button = Shortcut(aLabel);
        if (button) Player::Tap(Player::MiddleOf(*button));
        return button != nullptr;
    };
}

/// As a player does with a phone.
bool Turn()
{
    auto &screen = const_cast<Surface &>(*Surface::Current());
    // Height and width are both read before Resize is called, so they simply change places, and a
    // second turn restores the first size.
    screen.Resize(screen.Height(), screen.Width());
    return true;
}

// Corners 0 and 2 lie opposite each other, so they bound the rect. The hundredth on each side
// keeps rounding from failing a thing that sits right at the edge. aPath must be there, as the
// result of Find isn't tested.
bool IsOnScreen(const std::string &aPath)
{
    const std::vector<Vector3> corners = SceneObject::Find(aPath)->MakeRect().Corners();
    const Vector2 screen = Screen::Size() + Vector2(0.01f);
    return corners[0].x > -0.01f && corners[0].y > -0.01f && corners[2].x < screen.x && corners[2].y < screen.y;
}
}

TEST_F(SampleGame, HasADebugPanelOverItsPages)
{
    const std::string entry = "UtilsConsole/entry", content = "UtilsConsole/content";
    const ExpectedLine early("progress can't be saved before the login"); // as coins are pressed on its page
    const auto isOpen = [=] { return SceneObject::Find(content) != nullptr; };
    // The coins show how the field works: 60 and the written 500 make 560, and the second press,
    // with the field empty, adds the default 100 for 660. Later the entry's place is compared with
    // the memory display on and off: it has to move down while it is higher, and come back to
    // within 1. After the restart the company begins anew at 60, so one press gives 160.
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Read("Main/MainPage/Top/Coins/Number", "60"),
        Script("Logic.gmLogic:dealGm('panel')"),
        Player::Wait(60),
        Player::Click(entry),
        isOpen,
        Player::Click(content + "/params"),
        Player::Wait(2),
        Player::Write("500"),
        Player::Wait(2),
        Press("Coins"),
        Player::Read("Main/MainPage/Top/Coins/Number", "560"),
        Press("Coins"), // which has emptied the field
        Player::Read("Main/MainPage/Top/Coins/Number", "660"),
        Player::Drag(content + "/speeddown", {-3, 0}),
        Player::Wait(2),
        [] { return Time::Scale > 0.1f && Time::Scale < 0.5f; },
        Player::Drag(content + "/speedup", {0, 0}),
        Player::Wait(2),
        [] { return Time::Scale > 4 && Time::Scale < 7; },
        Script("Engine.Time.Scale = 0"), // the panel follows, and changes nothing by that
        Player::Wait(2),
        Player::Read(entry + "/speed", "time x0"),
        Player::Click(entry),
        [=] { return !isOpen(); },
        Player::Drag(entry, {100, 30}), // beyond the corner; that is no click
        Player::Wait(2),
        [=] { return IsOnScreen(entry) && !isOpen(); },
        Turn,
        Player::Wait(3),
        [=] { return IsOnScreen(entry); },
        Turn,
        Player::Wait(3),
        // What it costs makes the entry higher for a while.
        Script("panel = Quillmark.Tools.UtilsConsole.Instance panel:ToggleMemory() panel:ToggleMemory()"),
        Player::Wait(3),
        Script("entry = panel.Transform:Find('entry') place = entry.LocalPosition.y panel:ToggleMemory()"),
        Player::Wait(10),
        Script("lower = entry.LocalPosition.y panel:ToggleMemory()"),
        Player::Wait(3),
        Hold("lower < place and math.abs(entry.LocalPosition.y - place) < 1"),
        // The game restarts, and has its own shortcuts anew: those that only the old scripts knew are gone.
        Script(R"lua(Quillmark.Tools.UtilsConsole.AddShortcut("Restart", function()
                      Quillmark.Vesper.VesperApp.Instance:RestartGame()
                  end, true, false)
                  Logic.gmLogic:dealGm("costs 100"))lua"),
        Player::Click(entry),
        Player::Wait(2),
        Press("Restart"),
        Player::Wait(10),
        [&] { return !Shortcut("Restart") && SceneObject::Find("UIBaseRoot/Canvas/Main/LoginPage/Panel/Sail"); },
        [&] { return !isOpen() && Time::Scale == 1 && !UtilsConsole::Instance()->recordMemory; },
        Player::Click(entry),
        Player::Wait(2),
        Press("Coins"),
        Hold("require('Game.Company').coins == 160"),
    });
    Play(1500);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, PanelBearsWhateverScriptsDoWithIt)
{
    const ExpectedLine empty("empty shortcut:Empty!"), unfilled("debug shortcut Strict need parameters"),
        failure("the shortcut \"Fails\": test:");
    // Lets a script press a button directly, without a pointer. It becomes a global in a step, not
    // here, since the game's Lua state has to exist first.
    const Delegate<void(Button *)> click = [](Button *aButton) { aButton->Press(); };
    // What was told comes to "written False True": Plain gets the field's text, Strict then finds
    // the field empty and isn't called, and Rain, which starts as true, turns to false and back.
    // Leaves and Ends destroy the button and the panel from within their own callbacks, so
    // whatever runs after a callback has to bear that. Then the panel is gone, and Init has to
    // make a new one.
    Player player({
        Player::Wait(5),
        [&] { return LuaGlobalState::Globals().Set("click", click), true; },
        Script(R"lua(
            local Panel = Quillmark.Tools.UtilsConsole
            assert(not Panel.Instance and not Panel.AddShortcut("A", print) and not Panel:AddToggleShortcut("B"))
            Panel:Init()
            Panel.Init(function() end)
            local panel, told = Panel.Instance, {}
            local function tell(text) table.insert(told, text) end
            local function press(...) click(Panel.AddShortcut(...)) end
            local function isOpen() return panel.Owner.Transform:Find("content").Owner.Active end

            panel:Toggle()
            assert(isOpen())
            panel:Toggle(nil)
            assert(not isOpen())
            panel:Toggle(true)

            panel.Owner.Transform:Find("content/params").Owner:Get(Engine.InputField).Text = "written"
            press("Plain", tell)
            press("Strict", tell, nil, true)
            press("Empty")
            press("Fails", function() error("no") end, Engine.Color(1, 0, 0), true)
            assert(not isOpen(), "it closes, whatever has failed")
            panel:Toggle()
            local rain = Panel:AddToggleShortcut("Rain", tell, true)
            click(rain)
            click(rain)
            assert(table.concat(told, " ") == "written False True", table.concat(told, " "))

            local first = Panel.AddShortcut("First", tell, false, false, 0)
            assert(first.Transform.SiblingIndex < Panel.AddShortcut("Plain").Transform.SiblingIndex)
            assert(Panel.AddShortcut("First", print) == first)
            Panel.ColorByState(nil, true)
            Panel:ColorByState(first, nil)
            assert(first.Target == nil and first.Owner:Get(Engine.Image).Color == Panel.ToggleDisableColor)

            press("Leaves", function(_, button) button.Owner:Destroy() end)
            press("Ends", function() panel.Owner:Destroy() end, true))lua"),
        Player::Wait(1),
        Script(R"lua(
            local Panel = Quillmark.Tools.UtilsConsole
            assert(not Panel.Instance and not Panel.AddShortcut("A", print))
            Panel.Init()
            assert(Panel.AddShortcut("A", print)))lua"),
    });
    Play(60);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, RecordsWhatEachOfItsScreensCosts)
{
    std::vector<std::string> told;
    // Kept to be put back after the play, because the added listener refers to told, which ends
    // with this test.
    const auto before = Console::OnLine;
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine) { told.push_back(aText); };

    const auto isRecording = [] { return UtilsConsole::Instance() && UtilsConsole::Instance()->recordMemory; };
    std::string record;
    const Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Script("Quillmark.Vesper.VesperApp.Instance:InitUtilsConsole(true)"),
        Player::Wait(30),
        Script(R"lua(
            panel = Quillmark.Tools.UtilsConsole.Instance
            panel:ToggleMemory()
            panel:ToogleMemoryWithOutDisplay() -- not while it shows anything
            assert(panel.showMemory and panel.recordMemoryStr == "")
            Logic.gmLogic:dealGm("costs 1")
            panel:ToggleMemory()               -- nor the other way round
            assert(panel.recordMemory and not panel.showMemory)
        )lua"),
        [] { return Time::Scale = 0, true; }, // also in a halted game
        Player::Wait(20),
        Player::Click("Main/MainPage/Bottom/Yard"),
        [&] { return !isRecording(); },
        [] { return Time::Scale = 1, true; },
        [&]
        {
            record = UtilsConsole::Instance()->recordMemoryStr;
            return true;
        },
    });
    std::vector<int32_t> drawn;
    // Its step is never done, so it runs frame after frame beside the other player. It notes the
    // last frame's draw calls as long as the panel records, which gives one number for each row of
    // the record.
    const Player watch({[&]
                        {
                            if (isRecording()) drawn.push_back(FrameCost::Last.DrawCalls);
                            return false;
                        }});
    Play(1000);
    Console::OnLine = before;
    ASSERT_TRUE(player.IsDone());

    std::istringstream rows(record);
    std::string row;
    struct Cost
    {
        int32_t Frames = 0, Calls = 0;
        double Milliseconds = 0;
    };
    std::map<std::string, Cost> screens;
    for (size_t i = 0; std::getline(rows, row); ++i)
    {
        std::istringstream text(row);
        const std::vector<std::string> columns{std::istream_iterator<std::string>(text), {}};
        ASSERT_EQ(columns.size(), 30u) << row;
        const int32_t calls = std::stoi(columns[24]);
        // Stops before drawn is read beyond its end, should the panel have recorded more rows than
        // were counted here.
        ASSERT_LT(i, drawn.size());
        EXPECT_EQ(calls, drawn[i]) << "in frame " << i;
        Cost &cost = screens[columns[0]];
        ++cost.Frames;
        cost.Calls += calls;
        // A whole number counts at the middle of its range, 16 as 16.5. Frames of 16, 17 and 16
        // make 50.5, or 16.8 a frame.
        cost.Milliseconds += std::stoi(columns[29]) + 0.5;
    }
    EXPECT_GT(drawn.size(), 50u);
    ASSERT_TRUE(screens.contains("FleetSection") && screens.contains("YardSection")) << record.substr(0, 1000);
    for (const auto &[name, cost] : screens)
    {
        char costs[64];
        // Calls are divided as integers, so 25 in 2 frames are told as 12. The text has to match a
        // told line in full, rounding included.
        std::snprintf(costs, sizeof costs, ": %.1f ms and %d draw calls a frame", cost.Milliseconds / cost.Frames,
                      cost.Calls / cost.Frames);
        EXPECT_TRUE(std::ranges::count(told, name + costs)) << name << costs;
    }
}
