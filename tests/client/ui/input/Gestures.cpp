#include "client/lua/LuaGlobalState.h"
#include "client/ui/ScriptDesk.h"
#include "client/ui/input/InputInterface.h"
#include "client/ui/input/LuaInputHelper.h"
#include "support/Console.h"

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
        while (moves >> what >> change.Pointer >> change.Position.x >> change.Position.y)
        {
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
