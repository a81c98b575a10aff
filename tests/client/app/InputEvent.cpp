/*
 * Feeds pointer changes to the running client and checks what its input tells Lua listeners. The
 * fixture opens the App scene, registers listeners that write down their calls, and puts a page
 * over the right quarter of the view. Changes go in through Input::Tell, a frame handles them, and
 * Heard returns the result. The second test covers removal, errors, the two locks and a restart.
 */
#include "client/app/InputEvent.h"

#include "client/app/App.h"
#include "engine/core/Time.h"
#include "tests/client/app/Host.h"

using namespace Engine;
using enum PointerChange::EKind;

namespace
{
class AppInput : public Host
{
protected:
    AppInput()
    {
        // Replaces the module that notes its calls with a silent one, so that Heard returns
        // nothing but input.
        mSources["Game/LuaApp.lua"] = R"lua(
            local function nothing() end
            return { onInit = nothing, onDestroy = nothing, start = nothing, update = nothing })lua";
        Open("Quillmark.Public.App");
        Run(2);
        // app and input are globals, as later scripts use them. The image spans the anchors 0.75
        // to 1 of a view 32 wide, so x from 24 to 32 is on the page: 30 is, 4 isn't.
        Do(R"lua(
            app = Quillmark.Public.App.Instance
            input = app.Input
            local function tell(name)
                return function(x, y, onPage) hear(name .. math.floor(x) .. "," .. math.floor(y) .. (onPage and " on a page" or "")) end
            end
            input:AddClick(tell("click"))
            input:AddDownListener(tell("down"))
            input:AddUpListener(tell("up"))
            input:AddScrollListener(function(amount) hear(("scroll%.2f"):format(amount)) end)
            input:AddMoveListener(function(place, onPage, fingers) moves = fingers end)
            local page = Engine.SceneObject("Page")
            page:Add(Engine.Canvas)
            page:Add(Engine.GraphicRaycaster)
            local image = Engine.SceneObject("Image", page.Transform)
            image:Add(Engine.Image)
            local rect = image:MakeRect()
            rect.AnchorMin, rect.AnchorMax = Engine.Vector2(0.75, 0), Engine.Vector2(1, 1)
            rect.SizeDelta = Engine.Vector2(0, 0))lua");
        Pass(0.1);
    }

    // One frame of a chosen length, unlike Run, because the time between press and release decides
    // whether it is a click.
    static void Pass(double aSeconds) { Frame::Run(aSeconds); }
};
}

TEST_F(AppInput, TellsWhatPlayersDo)
{
    struct Change
    {
        PointerChange::EKind Kind;
        int32_t Pointer;
        Vector2 Place;
        double Seconds = 0.1; // since the last
    };
    // The mouse is pointer -1, fingers count from 0. Moving by 2 stops the mouse from clicking,
    // while a finger may shake by 10. A press on a page keeps that mark when released elsewhere.
    // In the pinch the gap grows from 5 to 15, told as 0.10, and neither finger's release is told.
    // The finger from outside counts from x = 24, where it enters: the gap shrinks from 20 to 10,
    // hence -0.10 and not more.
    const struct
    {
        const char *What;
        std::vector<Change> Changes;
        const char *Told;
    } cases[] = {
        {"a click", {{PRESSED, -1, {4, 5}}, {RELEASED, -1, {4, 5}}}, "down4,5 click4,5 up4,5 "},
        {"a drag", {{PRESSED, -1, {4, 5}}, {MOVED, -1, {6, 5}}, {RELEASED, -1, {6, 5}}}, "down4,5 up6,5 "},
        {"a long press", {{PRESSED, -1, {4, 5}}, {RELEASED, -1, {4, 5}, 1.5}}, "down4,5 up4,5 "},
        {"a press on a page", {{PRESSED, -1, {30, 5}}, {RELEASED, -1, {4, 5}}}, "down30,5 on a page up4,5 on a page "},
        {"the mouse leaves", {{PRESSED, -1, {4, 5}}, {MOVED, -1, {-9, 5}}, {RELEASED, -1, {-9, 5}}}, "down4,5 up-9,5 "},
        {"a shaky tap",
         {{PRESSED, 0, {4, 5}}, {MOVED, 0, {14, 5}}, {RELEASED, 0, {14, 5}}},
         "down4,5 click14,5 up14,5 "},
        {"a pinch",
         {{PRESSED, 0, {4, 5}},
          {PRESSED, 1, {9, 5}},
          {MOVED, 1, {19, 5}},
          {RELEASED, 0, {4, 5}},
          {RELEASED, 1, {19, 5}}},
         "down4,5 scroll0.10 "},
        {"a second finger that comes from outside",
         {{PRESSED, 0, {4, 5}},
          {PRESSED, 1, {60, 5}},
          {MOVED, 1, {24, 5}},
          {MOVED, 1, {14, 5}},
          {RELEASED, 1, {14, 5}},
          {RELEASED, 0, {4, 5}}},
         "down4,5 scroll-0.10 "},
        {"the mouse again", {{PRESSED, -1, {4, 5}}, {RELEASED, -1, {4, 5}}}, "down4,5 click4,5 up4,5 "},
    };
    // Speed must not matter. In scaled time the long press would last 0 seconds at speed 0 and
    // pass for a click, and a click would take ten times as long at speed 10.
    for (const float speed : {1, 0, 10})
        for (const auto &[what, changes, told] : cases)
        {
            Time::Scale = speed;
            for (const Change &change : changes)
            {
                Input::Tell({change.Kind, change.Pointer, change.Place});
                Pass(change.Seconds);
            }
            Pass(0.1);
            EXPECT_EQ(Heard(), told) << what << " at the speed " << speed;
        }
    // The scale is shared by whatever runs next, so it is put back.
    Time::Scale = 1;
}

TEST_F(AppInput, ListenersComeAndGo)
{
    const auto click = []
    {
        for (const auto kind : {PRESSED, RELEASED})
        {
            Input::Tell({kind, -1, {4, 5}});
            Pass(0.1);
        }
        return Heard();
    };
    // Clear also drops the fixture's listeners, so no "down" or "up" is heard below. The last two
    // calls remove something that was not added and nothing at all, and must leave the others in
    // place.
    Do(R"lua(
        input:Clear()
        function once() hear("once") input:RemoveClick(once) end
        input:AddClick(once)
        input:AddClick(once)
        input:AddClick(function() error("adrift") end)
        input:AddClick(function() hear("last") end)
        input:RemoveClick(hear)
        input:RemoveClick())lua");
    {
        // Covers the whole block, since the failing listener stays and raises its error at each
        // click that gets through.
        const ExpectedLine expected("adrift");
        // Once was added twice and is called twice, though it removes itself during the first
        // call. The error after it doesn't keep the last listener from its turn.
        EXPECT_EQ(click(), "once once last ");
        EXPECT_EQ(click(), "last ");
        Do("app:LockInput(true)");
        EXPECT_EQ(click(), "");
        Do("hear(tostring(app:IsLockedInput())) app:LockInput(false) hear(tostring(app:IsLockedInput()))");
        EXPECT_EQ(Heard(), "true false ");
        EXPECT_EQ(click(), "last ");
    }
    // Pages have a lock of their own.
    static bool isHeld = false;
    // The flag is static so that the lambda needs no capture. The earlier function is kept, to be
    // put back below.
    const auto before = std::exchange(EventSystem::IsHeld, [] { return isHeld; });
    const auto reacts = [] { return EventSystem::Current() != nullptr; };
    Do("app:LockInput(true)");
    EXPECT_FALSE(reacts()) << "whatever pages do";
    isHeld = true;
    // The app reports its own lock alone: false here, although the page's still holds events back.
    Do("app:LockInput(false) hear(tostring(app:IsLockedInput()))");
    EXPECT_EQ(Heard(), "false ");
    EXPECT_FALSE(reacts()) << "until that page is there";
    isHeld = false;
    // No frame has run since the flag changed, so the lock is asked for anew at each call.
    EXPECT_TRUE(reacts());
    EventSystem::IsHeld = before;

    Do("app:RestartGame()");
    // Three seconds for the restart, after which the listeners added above must be gone.
    Run(6);
    EXPECT_EQ(click(), "") << "those scripts have ended";
}
