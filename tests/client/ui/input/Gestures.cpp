/*
 * Feeds finger and mouse moves to the gesture recognisers and checks what reaches Lua functions
 * and C++ callbacks. Do() turns a string of moves into pointer changes, one a frame;
 * InputInterface picks up what the recognisers make of them, LuaInputHelper passes it to the
 * registered tables, and hear() writes the calls down as text to compare. The fixture sets up the
 * recognisers, then Init(), then Listen(). End() clears both singletons, as they outlive a single
 * test.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/ui/input/InputInterface.h"
#include "client/ui/input/LuaInputHelper.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <sstream>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::GD::Lua::LuaInputHelper;

namespace
{
constexpr const char *RECOGNISERS = R"({ "name": "Gestures", "components": [
    { "type": "Engine.GestureSystem" }, { "type": "Engine.TapRecogniser" }, { "type": "Engine.DragRecogniser" },
    { "type": "Engine.DragRecogniser", "FingerCount": 2 }, { "type": "Engine.PinchRecogniser" }] })";

/// Scripts that note what fingers on the desk mean. Its left edge is covered by a page, 100 pixels wide.
class Gestures : public ScriptDesk
{
protected:
    Gestures()
    {
        AddImage({0, 0}, {100, 400}, {});
        Add(RECOGNISERS);
        InputInterface::Instance().Init();
        Listen();
        Frame::Run(0.02);
    }
    ~Gestures() override { End(); }

    static void Listen()
    {
        // hear() writes further arguments by their type: a number as it is, a boolean as page or
        // free, the rest as a pair. A move by 144, 0 that ends on the free desk becomes
        // freeDragMove0(200,50 144,0 free). listen() registers a new table with one such function
        // for each name.
        Run(R"lua(
            heard = ""
            Helper = Quillmark.GD.Lua.LuaInputHelper
            function hear(name, finger, place, ...)
                heard = heard .. ("%s%d(%.0f,%.0f"):format(name, finger, place.x, place.y)
                for _, more in ipairs({ ... }) do
                    heard = heard .. (type(more) == "number" and (" %.0f"):format(more)
                                      or type(more) == "boolean" and (more and " page" or " free")
                                      or (" %.0f,%.0f"):format(more.x, more.y))
                end
                heard = heard .. ") "
            end
            function listen(...)
                local listeners = {}
                for _, name in ipairs({ ... }) do listeners[name] = function(...) hear(name, ...) end end
                Helper.RegisterInput(listeners)
            end)lua");
    }
    /// As the app does when the game ends.
    static void End()
    {
        LuaInputHelper::Clear();
        InputInterface::Instance().Clear();
    }

    /// What fingers do, a frame each: "+0 100 50" puts the first one down there, ">" moves it, "-" takes it up, and "~"
    /// loses it. Gives what the scripts have heard.
    static std::string Do(const std::string &aMoves)
    {
        std::istringstream moves(aMoves);
        char what = 0;
        PointerChange change;
        // Signs and numbers may run together: --1 90 50 is a release of pointer -1.
        while (moves >> what >> change.Pointer >> change.Position.x >> change.Position.y)
        {
            // The place of the sign in this string is cast to the kind, so the string has to keep
            // the order of EKind.
            change.Kind = PointerChange::EKind(std::string(">+-~").find(what));
            Input::Tell(change);
            Frame::Run(0.02);
        }
        LuaTable globals = Lua().Globals();
        auto heard = globals.Get<std::string>("heard");
        globals.Set("heard", "");
        return heard;
    }
};
}

TEST_F(Gestures, ReachScripts)
{
    Run(R"lua(listen("dragBegin", "dragMove", "dragEnd", "zoom", "clickDown", "clickUp", "click"))lua");
    // A drag begins 6 pixels along the way and its first move covers the rest: 200 to 272 gives
    // 206, then 66. For two fingers their middle counts, so 250 begins at 256, and a distance
    // grown from 100 to 150 zooms by 50 - 6 = 44. A lost finger ends its drag at the last known
    // place, not at the 0, 0 it is lost with, and gives no click.
    const struct
    {
        const char *What, *Moves, *Heard;
    } cases[] = {
        {"a tap", "+0 200 50 -0 201 50", "clickDown0(200,50) click0(201,50) clickUp0(201,50) "},
        {"by mouse", "+-1 200 50 --1 200 50", "clickDown-1(200,50) click-1(200,50) clickUp-1(200,50) "},
        {"the mouse's other button", "+-2 200 50 --2 200 50", ""},
        {"a second finger", "+0 200 50 +1 300 50 -1 300 50 -0 200 50", "clickDown0(200,50) "},
        {"a lost finger", "+0 200 50 ~0 0 0", "clickDown0(200,50) "},
        {"a drag", "+0 200 50 >0 272 50 >0 272 60 -0 262 60",
         "clickDown0(200,50) dragBegin0(206,50) dragMove0(272,50 66,0) dragMove0(272,60 0,10) "
         "dragMove0(262,60 -10,0) dragEnd0(262,60) "},
        {"a drag whose finger is lost", "+0 200 50 >0 200 122 ~0 0 0",
         "clickDown0(200,50) dragBegin0(200,56) dragMove0(200,122 0,66) dragEnd0(200,122) "},
        {"a pinch amid a drag", "+3 200 50 >3 200 122 +1 300 122 >1 350 122 -3 200 122 >1 350 22 -1 350 22",
         "clickDown3(200,50) dragBegin3(200,56) dragMove3(200,122 0,66) dragEnd3(200,122) " // one finger
         "dragBegin3(256,122) zoom3(275,122 44) dragEnd3(275,122) "                         // two
         "dragBegin1(350,116) dragMove1(350,22 0,-94) dragEnd1(350,22) "},                  // the other one
    };
    for (const auto &[what, moves, heard] : cases) EXPECT_EQ(Do(moves), heard) << what;

    Input::Tell({PointerChange::EKind::MOVED, -1, {200, 50}});
    Input::TurnWheel({0, -2});
    EXPECT_EQ(Do(">-1 200 50"), "zoom-1(200,50 -80) ");
    Input::TurnWheel({0, 1});
    EXPECT_EQ(Do(">-1 50 50"), "") << "there it scrolls the page";
}

TEST_F(Gestures, TellWhetherTheyAreOverAPage)
{
    Run(R"lua(listen("freeClickDown", "freeClickUp", "freeDragBegin", "freeDragMove", "freeDragEnd"))lua");
    EXPECT_EQ(Do("+0 50 50 -0 50 50"), "freeClickDown0(50,50 page) freeClickUp0(50,50 page) ");
    // A move is judged by its own place: 128 lies on the free desk, 90 within the page's 100
    // pixels.
    EXPECT_EQ(Do("+-1 200 50 >-1 128 50 >-1 90 50 --1 90 50"),
              "freeClickDown-1(200,50 free) freeDragBegin-1(194,50 free) freeDragMove-1(128,50 -66,0 free) "
              "freeDragMove-1(90,50 -38,0 page) freeDragEnd-1(90,50 page) ");
    EXPECT_EQ(Do("+0 50 50 >0 200 50 -0 200 50"),
              "freeClickDown0(50,50 page) freeDragBegin0(56,50 page) freeDragMove0(200,50 144,0 free) "
              "freeDragEnd0(200,50 free) ")
        << "where it began, however quick it is";
    // A thumb stays on the page, and one more finger comes and goes.
    EXPECT_EQ(Do("+0 50 50 >0 50 122 +1 200 50 >1 272 50 >0 50 150 -1 272 50 -0 50 150"),
              "freeClickDown0(50,50 page) freeDragBegin0(50,56 page) freeDragMove0(50,122 0,66 page) "
              "freeDragEnd0(50,122 page) freeClickDown1(200,50 free) freeDragBegin1(206,50 free) "
              "freeDragMove1(272,50 66,0 free) freeDragEnd1(272,50 free) ");

    // What a click closes was still there when it was clicked, and a press takes the selection away.
    AddFor("popup", R"({ "name": "Popup", "rect": { "AnchorMin": [0.5, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.Button" }] })",
           "Engine.Button");
    Run("popup.OnClick:Add(function() popup.Owner.Active = false end)");
    // The popup covers x from 200 on. Its click hides it before freeClickUp is told, which says
    // page nonetheless; the next tap finds the desk.
    EXPECT_EQ(Do("+0 300 50 -0 300 50"), "freeClickDown0(300,50 page) freeClickUp0(300,50 page) ");
    EXPECT_EQ(Do("+0 300 50 -0 300 50"), "freeClickDown0(300,50 free) freeClickUp0(300,50 free) ");

    Run("popup.Owner.Active = true popup.OnClick:Clear()");
    EXPECT_TRUE(InputInterface::IsOnUI());
    // Between the page, which ends at 100, and the popup, which starts at 200. The later move to
    // 192 is still free for the same reason.
    Do("+0 120 50");
    EXPECT_FALSE(InputInterface::IsOnUI());
    EXPECT_EQ(Do("+1 300 50 -1 300 50 >0 192 50"), "freeDragBegin0(126,50 free) freeDragMove0(192,50 66,0 free) ")
        << "what another finger has pressed";
    Run("Engine.EventSystem.Current():Select(popup.Owner)");
    EXPECT_TRUE(InputInterface::IsOnUI()) << "wherever the finger is";
    Run("Engine.EventSystem.Current().Enabled = false");
    EXPECT_FALSE(InputInterface::IsOnUI()) << "nobody can press anything";
}

TEST_F(Gestures, LetScriptsActInTheMiddle)
{
    // Tables add up, and an empty or missing one is taken quietly. The error in clickUp is logged
    // and does not keep freeClickUp from its turn.
    Run(R"lua(
        listen("click")
        Helper:RegisterInput({
            clickDown = function() listen("clickUp") end, -- hears of this very tap
            clickUp = function() error("no wind") end,
            freeClickUp = function() hear("still", 0, Engine.Vector2(0, 0)) end })
        Helper.RegisterInput(nil)
        Helper.RegisterInput({}))lua");
    {
        const ExpectedLine line("no wind");
        EXPECT_EQ(Do("+0 200 50 -0 200 50"), "click0(200,50) still0(0,0) ");
    }
    Run("Helper.Clear() Helper.Clear()");
    EXPECT_EQ(Do("+0 200 50 -0 200 50"), "") << "none of all those tables is left";

    {
        const ExpectedLine line("RegisterInput: click is no function");
        Run("Helper.RegisterInput({ click = 5, [1] = 2, zoom = function() end })");
    }
    // Clear() in the middle of a move takes hold after it: 310 is still noted by the listener that
    // dragBegin added, 320 is not.
    Run(R"lua(
        Helper.RegisterInput({ dragBegin = function() listen("dragMove") end,
                               dragMove = function(_, place) if place.x > 300 then Helper.Clear() end end }))lua");
    EXPECT_EQ(Do("+0 200 50 >0 272 50 >0 310 50 >0 320 50"), "dragMove0(272,50 66,0) dragMove0(310,50 38,0) ");
}

TEST_F(Gestures, BeginAnewWithTheGame)
{
    Run(R"lua(listen("dragBegin", "dragMove", "dragEnd", "click"))lua");
    Do("+0 200 50 >0 272 50");
    // The new game has none of the old globals, so Listen() must define them again. The drag
    // itself lives on outside Lua, which is why the next move is 280 - 272 = 8.
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    Listen();
    Run(R"lua(listen("dragBegin", "dragMove", "dragEnd", "click"))lua");
    EXPECT_EQ(Do(">0 280 50"), "dragMove0(280,50 8,0) ") << "the old game's functions are silent";

    End();
    // Called twice, it must still hook up once, or the tap below would be heard double.
    InputInterface::Instance().Init();
    InputInterface::Instance().Init();
    Run(R"lua(listen("dragBegin", "dragMove", "dragEnd", "click"))lua");
    EXPECT_EQ(Do(">0 200 50 -0 200 50"), "") << "that drag was the old game's";
    EXPECT_EQ(Do("+0 200 50 -0 200 50"), "click0(200,50) ") << "once";

    InputInterface::Instance().SetEnable(false);
    EXPECT_EQ(Do("+0 200 50 -0 200 50"), "");
    InputInterface::Instance().SetEnable(true);
    // Without recognisers Init() finds nothing to hear from; Update() picks up the new ones
    // without another Init().
    DestroyNow(SceneObject::Find("Canvas/Gestures"));
    InputInterface::Instance().Init();
    EXPECT_EQ(Do("+0 200 50 -0 200 50"), "");
    Add(RECOGNISERS);
    InputInterface::Instance().Update();
    EXPECT_EQ(Do("+0 200 50 -0 200 50"), "click0(200,50) ") << "as soon as there is something to go by";
}

TEST_F(Gestures, TellTheClientMoreThanScripts)
{
    std::string heard;
    // Takes whatever arguments come, so one maker serves callbacks of different kinds.
    const auto hear = [&](const char *aName) { return [&heard, aName](auto &&...) { heard += aName; }; };
    auto &input = InputInterface::Instance();
    input.RegisterClickMore(hear("more "));
    input.RegisterOnDrag2FMove(hear("both "));
    input.RegisterOnZoomBegin(hear("zoom "));
    input.RegisterOnZoomEnd(hear("zoomed "));
    const InputInterface::OnClick twice = hear("click ");
    // Registered twice and removed once, it is left once, so the tap at the end is heard a single
    // time.
    input.RegisterOnClick(twice);
    input.RegisterOnClick(twice);
    input.UnRegisterOnClick(twice);
    // The second finger coming down gives more. Both moves shift the middle, from 250 to 225 and
    // back, hence both is heard twice; the first also widens the gap from 100 to 150, which begins
    // the zoom.
    Do("+0 200 50 +1 300 50 >0 150 50 >1 350 50 -0 150 50 -1 350 50");
    EXPECT_EQ(heard, "more both zoom both zoomed ");
    heard.clear();
    Do("+0 200 50 -0 200 50");
    EXPECT_EQ(heard, "click ");
}
