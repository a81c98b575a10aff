/*
 * Plays presses, moves and releases on a draggable button and on a sliding strip, and compares the
 * pixels drawn and the events told to Lua with what should follow. PickedUp sets the button in a
 * page, alone or in a scrolling list, and Strip sets up the other widget. Both add Lua listeners
 * that append to the global string heard before the first press, so that no early event is lost.
 * Heard() empties that string as it reads it, so an expectation covers only what came since the
 * one before.
 */
#include "client/ui/widgets/TouchMove.h"
#include "client/ui/widgets/UIButtonDragable.h"
#include "engine/core/Time.h"
#include "engine/ui/CanvasScaler.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
/// A button that can be picked up while the game is halted, on a canvas in another one that a camera sees: there, a
/// unit is two pixels.
class PickedUp : public ScriptDesk
{
protected:
    PickedUp()
    {
        // At a scale of 0, the waits and glides in these tests can only pass if the button counts
        // unscaled time.
        Time::Scale = 0;
        mCanvas->Mode = Canvas::EMode::CAMERA;
        mCanvas->Camera = AddCamera({7, 3, -10});
        mCanvas->Camera->FieldOfView = 50;
        auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
        scaler->Mode = CanvasScaler::EMode::PIXELS;
        scaler->Factor = 2;
        Frame::Run(0.02);
        // The button is 50 units left of and below the middle of the screen, which is at 200, 200:
        // 200 - 50 * 2 = 100.
        mPlace = {100, 100};
    }
    void AddButton(const std::string &aFields) { AddPage("", Button(aFields)); }
    /// In the same place, but in a row of a list, which has a gap before it and goes on to the right.
    void AddListWith(const std::string &aFields)
    {
        // Row is 400 units wide around 100, so its left edge is at 100 - 200 = -100, which is also
        // the page's. Past the 40 units of Gap, the middle of the 20 wide button is at -100 + 40 +
        // 10 = -50, and the padding of 40 at the bottom gives the same height.
        AddPage(R"(, { "type": "Engine.ScrollRect", "Content": "@Row", "IsVertical": false })",
                R"({ "name": "Row", "rect": { "AnchoredPosition": [100, 0], "SizeDelta": [400, 200] },
                "components": [{ "type": "Engine.HorizontalGroup", "Alignment": "LOWER_LEFT", "Padding": { "Bottom": 40 } },
                    { "type": "Engine.Image", "Color": "#000000" }],
                "children": [{ "name": "Gap", "rect": { "SizeDelta": [40, 20] } }, )" +
                    Button(aFields) + "] }");
        Run("row = button.Transform.Parent gap = row:Find('Gap').Owner");
    }
    static std::string Button(const std::string &aFields)
    {
        // The red button takes up 40 pixels and its green item the 20 in the middle, so green
        // there means that the item shows, and red that it is hidden. The fields go in after a
        // comma and must not end with one.
        return R"({ "name": "Button", "rect": { "AnchoredPosition": [-50, -50], "SizeDelta": [20, 20] },
            "components": [{ "type": "Engine.Image", "Color": "#ff0000" },
                { "type": "UIButtonExtension", "Transition": "NONE" },
                { "type": "UIButtonDragable", )" +
               aFields + R"( }],
            "children": [{ "name": "Item", "rect": { "SizeDelta": [10, 10] },
                           "components": [{ "type": "Engine.Image", "Color": "#00ff00", "IsTarget": false }] }] })";
    }
    void AddPage(const std::string &aComponents, const std::string &aChildren)
    {
        // The list of components already has entries here, so aComponents is either empty or
        // begins with a comma.
        const SceneObject *page = AddFor("page",
                                         R"({ "name": "Page", "rect": { "SizeDelta": [200, 200] },
            "components": [{ "type": "Engine.Canvas" }, { "type": "Engine.GraphicRaycaster" })" +
                                             aComponents + R"(], "children": [)" + aChildren + "] }",
                                         "Engine.Canvas");
        Lua().Globals().Set("button", page->GetBelow<UIButtonDragable>());
        Run(R"lua(
            heard = ""
            button.OnDragStart:Add(function() heard = heard .. "start " end)
            button.OnDragEnd:Add(function() heard = heard .. "end " end))lua");
    }
    static std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }
    /// Takes hold of it beside its middle, and goes on after those seconds.
    void Drag(Vector2 aTo, int32_t aPointer, double aSeconds)
    {
        // With the finger at 300, a button that keeps this grip has its middle at 295.
        Press(mPlace + Vector2(5, 0), aPointer);
        // The hold comes before the move because its length decides whether the move may start a
        // drag.
        Pass(aSeconds);
        MoveTo(aTo, aPointer);
    }
    void ExpectAt(Vector2 aPoint, Pixel aColor)
    {
        EXPECT_EQ(Draw().At(int(aPoint.x), int(aPoint.y)), aColor) << aPoint.x << " " << aPoint.y;
    }

    Vector2 mPlace; // of the button, on the screen
};
}

TEST_F(PickedUp, StaysUnderTheFingerThatHoldsIt)
{
    AddButton(R"("MoveItem": "@Button/Item")");
    Run("function follow(x, y) X, Y = x, y end button:AddDragingListener(follow)");
    ExpectAt(mPlace, RED); // the item is hidden
    for (const int32_t pointer : {-1, 0, 3})
    {
        // A hold of 0.1 seconds is below the default wait and one of 0.3 is above it. The pause
        // after the release leaves time for a start that comes too late to be heard.
        Drag({300, 300}, pointer, 0.1);
        Release({300, 300}, pointer);
        Pass(0.5);
        EXPECT_EQ(Heard(), "") << "it was held too short";

        if (pointer >= 0) Press({390, 10}, 7); // another finger lies on the screen, and is the first
        Drag({300, 200}, pointer, 0.3);
        // Only the finger that took hold may carry the item, so this move has to leave it at 300,
        // 200.
        if (pointer >= 0) MoveTo({390, 390}, 7);
        EXPECT_EQ(Heard(), "start ");
        ExpectAt({300, 200}, GREEN);
        MoveTo({200, 300}, pointer);
        ExpectAt({200, 300}, GREEN);
        ExpectAt(mPlace, RED);
        // The listener is told x and y in the coordinates of the item's Position, not in pixels.
        // It gets no z, so that is taken from the item itself.
        Run("assert(button.MoveItem.Position:Distance(Engine.Vector3(X, Y, button.MoveItem.Position.z)) < 0.001)");
        Release({200, 300}, pointer);
        EXPECT_EQ(Heard(), "end ");
        Pass(0.3);
        ExpectAt({200, 300}, BLACK);
        ExpectAt(mPlace, RED);
        if (pointer >= 0) Release({390, 390}, 7);
    }
    Run("button:RemoveDragingListener(follow)");
    // The listener is already gone by the second removal, which is answered with this line.
    const ExpectedLine line("Can't find move listener in obj Button.");
    Run("button:RemoveDragingListener(follow)");
}

TEST_F(PickedUp, MayGetWhatIsDraggedFromAScript)
{
    AddButton(R"("DragEventWaitTime": 0)");
    // Becoming the MoveItem hides the item, though it was not hidden when the page was built.
    Run("button.MoveItem = button.Transform:Find('Item')");
    ExpectAt(mPlace, RED);
    Drag({300, 200}, 0, 0.02);
    ExpectAt({300, 200}, GREEN);
    // Losing its item hides that item in the middle of the drag, but the drag goes on, and its end
    // is still told on release.
    Run("button.MoveItem = nil"); // it stays where it is
    ExpectAt({300, 200}, BLACK);
    Release({300, 200}, 0);
    EXPECT_EQ(Heard(), "start end ");
}

TEST_F(PickedUp, MayShareWhatIsDraggedWithOthers)
{
    AddButton(R"("DragEventWaitTime": 0)");
    // The ghost moves out from under the button, so that copying the button below does not bring a
    // second ghost along.
    Run("ghost = button.Transform:Find('Item') ghost:SetParent(button.Transform.Parent) button.MoveItem = ghost");
    Drag({300, 200}, 0, 0.02);
    ExpectAt({300, 200}, GREEN);
    // Meanwhile, other buttons come, are given it, and lose it.
    for (const char *script :
         {"other = Engine.SceneObject.Copy(button.Owner, button.Transform.Parent):Get(UIButtonDragable)",
          "other.MoveItem = nil", "other.MoveItem = ghost", "other.Owner:DestroyNow()"})
    {
        // The scripts hand on the global "other" and need this order. None of them may hide the
        // ghost or move it, as the first button is still dragging it.
        Run(script);
        ExpectAt({300, 200}, GREEN);
    }
    Release({300, 200}, 0);
    Pass(0.5);
    ExpectAt({300, 200}, BLACK);
    Run("assert(not ghost.Owner.Active)");
}

TEST_F(PickedUp, GlidesBack)
{
    AddButton(R"("IsDragSelf": true, "DragEventWaitTime": 0)");
    const auto drag = [this](Vector2 aPoint)
    {
        Drag(aPoint, 0, 0.02);
        Release(aPoint, 0);
    };
    drag({300, 100});
    // At 0.08 seconds the button has left the finger without having arrived, and 0.2 seconds later
    // it is home.
    Pass(0.08);
    const Picture picture = Draw();
    EXPECT_TRUE(picture.At(300, 100) == BLACK && picture.At(100, 100) == BLACK) << "it is on its way";
    Pass(0.2);
    ExpectAt(mPlace, GREEN);
    EXPECT_EQ(Heard(), "start end ");

    Run("button.ResetAnimPlayTime = 0");
    drag({300, 100});
    Frame::Run(0.02);
    ExpectAt(mPlace, GREEN);
    EXPECT_EQ(Heard(), "start end ");
    // The scripts add up: the second takes back the horizontal offset, and the third allows
    // dragging again. The drag goes 195 pixels sideways, from 105 to 300, far short of an offset
    // of 1000.
    for (const char *refusal : {"button.DragEventOffsetX = 1000 button.DragEventOffsetY = 1000",
                                "button.DragEventOffsetX = 0 button.EnableDrag = false",
                                "button.EnableDrag = true button.ButtonEx.IsInteractable = false"})
    {
        Run(refusal);
        drag({300, 100});
        EXPECT_EQ(Heard(), "") << refusal;
    }
}

TEST_F(PickedUp, ComesBackToWhereItBelongsByThen)
{
    struct Change
    {
        const char *Script;
        Vector2 Place; // where the button is afterwards
    };
    // Moving the row by 20 units is 40 pixels, 100 - 40 = 60. Half the scale halves the distance
    // to the middle of the screen, 200 - 100 / 2 = 150. Without the gap the button moves up by 40
    // units, 100 - 80 = 20.
    const Change changes[] = {{"row.AnchoredPosition = row.AnchoredPosition - Engine.Vector2(20, 0)", {60, 100}},
                              {"page.Transform.LocalScale = Engine.Vector3(0.5, 0.5, 1)", {150, 150}},
                              {"gap.Active = false", {20, 100}}};
    // A button that drags itself comes back with its item showing, hence green, while a separate
    // item is hidden again and leaves red.
    for (const auto &[fields, look] :
         {std::pair(R"("IsDragSelf": true)", GREEN), std::pair(R"("MoveItem": "@Row/Button/Item")", RED)})
        for (const auto &[script, place] : changes)
            for (const std::string when : {"meanwhile", "as it is let go", "on its way back", "before it is stopped"})
            {
                SCOPED_TRACE(std::string(script) + " " + when + ", " + fields);
                AddListWith(fields);
                Run("function change() " + std::string(script) + " end start = row.AnchoredPosition.x");
                if (when == "as it is let go") Run("button.OnDragEnd:Add(change)");
                Drag({200, 150}, 0, 0.3);
                MoveTo({300, 200}, 0);
                ExpectAt({295, 200}, GREEN);
                Run("assert(row.AnchoredPosition.x == start, 'the list has come along')");
                // The change moves the button's place while the finger holds it, and may not pull
                // it from under the finger.
                if (when == "meanwhile" || when == "before it is stopped") Run("change()");
                Pass(0.1);
                ExpectAt({295, 200}, GREEN);
                // This ends the drag with the finger still down, so the release that follows must
                // not tell a second end.
                if (when == "before it is stopped") Run("button:StopDrag()");
                Release({300, 200}, 0);
                Pass(0.1);
                // The glide has been going for 0.1 seconds, so it has to follow its target and not
                // keep the one it set out for.
                if (when == "on its way back") Run("change()");
                Pass(0.3);
                ExpectAt(place, look);
                EXPECT_EQ(Heard(), "start end ");
                Run("Engine.Object.DestroyNow(page.Owner)");
            }
}

TEST_F(PickedUp, MayEndMeanwhile)
{
    AddButton(R"("IsDragSelf": true, "DragEventWaitTime": 0)");
    // Without a drag these do nothing. An end told here would turn up in the first round below.
    Run("button:StopDrag() button:EndDrag() button:StopResetAnim()");
    ExpectAt(mPlace, GREEN);
    Run("page = button.Transform.Parent.Owner");
    for (const char *end : {"button:StopDrag()", "page.Active = false page.Active = true",
                            "button.Enabled = false button.Enabled = true button.Owner.Active = true"})
    {
        // The handler removes itself before it ends the drag, so it runs once, and not again from
        // within what it sets off.
        Run("button.ItemMoveEvent = function() button.ItemMoveEvent = nil " + std::string(end) + " end");
        Drag({200, 200}, 0, 0.02);
        Pass(0.1);
        EXPECT_EQ(Heard(), "start end ") << end;
        ExpectAt(mPlace, GREEN);
        Release({200, 200}, 0);
    }
    {
        const ExpectedLine line("lost");
        // An error in the handler is logged, and the drag still follows the finger to its normal
        // end.
        Run("button.ItemMoveEvent = function() error('lost') end");
        Drag({200, 200}, 0, 0.02);
        ExpectAt({200, 200}, GREEN);
        Release({200, 200}, 0);
        Pass(0.5);
        EXPECT_EQ(Heard(), "start end ");
    }
    // The button is destroyed from within its own move event. The end is told all the same, and
    // the later release finds no button.
    Run("button.ItemMoveEvent = function() button.Owner:DestroyNow() end");
    Drag({200, 200}, 0, 0.02);
    Pass(0.1);
    Release({200, 200}, 0);
    EXPECT_EQ(Heard(), "start end ");
}

namespace
{
/// A strip of 200 x 100 pixels that notes what it hears.
class Strip : public ScriptDesk
{
protected:
    Strip()
    {
        // The strip covers 100 to 300 across and 150 to 250 upwards. A slide begins beyond twice
        // mOffset, 20 pixels, and is told as mMaxDistance, 100, at most.
        AddFor("strip", R"({ "name": "Strip", "rect": { "SizeDelta": [200, 100] }, "components": [
            { "type": "Engine.Image" }, { "type": "TouchMove", "mOffset": 10, "mMaxDistance": 100 }] })",
               "TouchMove");
        Run(R"lua(
            heard, clicks = "", 0
            function hear(...) heard = heard .. table.concat({ ... }, " ") .. "; " end
            strip.onClick:Add(function() clicks = clicks + 1 end)
            strip:SetMovingListener(function(way, back) hear(string.format("%.0f %.0f", way, back)) end)
            strip:SetMoveEndListener(function(way) hear("end", string.format("%.0f", way)) end)
            strip.onUp:Add(function() hear("up") end))lua");
    }
    static std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }
};
}

TEST_F(Strip, TellsHowFarAFingerSlides)
{
    for (const int32_t pointer : {-1, 0, 3})
    {
        if (pointer >= 0) Press({10, 10}, 7);
        // The finger goes 20 pixels across, which is not beyond 2 * 10, and the 40 upwards do not
        // count on a horizontal strip.
        Press({150, 200}, pointer);
        MoveTo({170, 240}, pointer);
        Release({170, 240}, pointer);
        EXPECT_EQ(Heard(), "up; ") << "no further than twice its offset";

        // The 21 pixels to 131 begin the slide, and its way is measured from there: 161 - 131 =
        // 30. The second number is the last way minus the new one, 0 - 30 = -30. Letting go at 141
        // is no move, so the end still tells 30.
        Press({110, 200}, pointer);
        MoveTo({131, 200}, pointer);
        MoveTo({161, 190}, pointer);
        Run("assert(strip.CurrentDownPosition.x == 161 and not strip:IsMoveActionEnd())");
        Release({141, 190}, pointer);
        EXPECT_EQ(Heard(), "0 0; 30 -30; end 30; ");
        Run("assert(not strip.isDown)");

        Press({110, 200}, pointer);
        MoveTo({131, 200}, pointer);
        // From 131 these moves go 149 and 219 pixels, which are both cut to 100 and told once.
        MoveTo({280, 200}, pointer);
        MoveTo({350, 200}, pointer); // off the strip
        Release({350, 200}, pointer);
        EXPECT_EQ(Heard(), "0 0; 100 -100; end 100; up; ");
        if (pointer >= 0) Release({10, 10}, 7);
    }
    EXPECT_EQ(Lua().Globals().Get<int>("clicks"), 3) << "one for each tap, and none for slides";
    Run("strip.mHorizontal = false");
    // The 70 pixels upwards begin a slide at 240. The locked move to 180 leaves no trace, so the
    // one to 190 tells 190 - 240 = -50, and 0 - -50 = 50 as the step back.
    Press({200, 170}, 0);
    MoveTo({200, 240}, 0);
    Run("strip.LockMove = true");
    MoveTo({200, 180}, 0);
    Run("strip.LockMove = false");
    MoveTo({200, 190}, 0);
    {
        // A second finger is turned away with this line while the first one holds the strip, and
        // the slide keeps its way of -50.
        const ExpectedLine line("Current button is down! Strip");
        Press({150, 200}, 1);
        Release({150, 200}, 1);
    }
    // Being switched off cuts the finger loose: its move to 220 would be a way of -20, but the end
    // still tells -50.
    Run("strip.Enabled = false strip.Enabled = true");
    MoveTo({200, 220}, 0);
    Release({200, 220}, 0);
    EXPECT_EQ(Heard(), "0 0; -50 50; -50 0; -50 0; end -50; ");
}
