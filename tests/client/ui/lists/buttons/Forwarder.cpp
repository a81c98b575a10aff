/*
 * Checks that a finger on a button can move the list in which the button lies, without clicking it
 * by accident. The fixture builds the list, and its scripts add a word to the global "heard" when
 * a row is clicked or the list is told of a drag; Heard returns these words and empties the
 * global. The tests play clicks and drags, then compare the rows' places and the words. Their
 * steps build on one another, since the list stays where the last drag left it. The last test has
 * a list of its own, which snaps.
 */
#include "tests/client/ui/lists/ListDesk.h"

#include "client/ui/lists/buttons/FixScrollDrag.h"
#include "client/ui/pages/UIProxy.h"

using namespace Engine;
using Quillmark::UI::FixScrollDrag;
using Quillmark::UI::UIProxy;

namespace
{
/// Ten rows of 100 units, each a button that scripts listen to.
class Forwarder : public ListDesk
{
protected:
    // The content is as tall as its ten rows, 1000, so a view of 400 leaves 600 to scroll.
    Forwarder()
    {
        std::string rows;
        for (int i = 0; i < 10; ++i)
            rows += std::string(i ? ", " : "") +
                    R"({ "name": "Row", "rect": { "SizeDelta": [400, 100] }, "components": [
                { "type": "Engine.Image" }, { "type": "QuillToggle" }, { "type": "Quillmark.Lua.UIEventListener" },
                { "type": "Quillmark.UI.FixScrollDrag" }], "children": [{ "name": "Text", "rect": {},
                "components": [{ "type": "Engine.Label", "IsTarget": false, "Text": ")" +
                    std::to_string(i) + R"(" }] }] })";
        mView = AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] }, "components": [{ "type":
            "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }, { "type": "Engine.RectMask" },
            { "type": "Quillmark.Lua.UIEventListener" }], "children": [{ "name": "Content", "rect": {
            "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [400, 1000] }, "components": [
            { "type": "Engine.VerticalGroup" }], "children": [)" +
                            rows + "] }] }",
                        "Engine.ScrollRect")
                    ->Get<ScrollRect>();
        SceneObject::Make("Proxy")->Add<UIProxy>();
        Pass(1);
        // Lua counts from 1 and the rows' texts from 0, so rows[3] is the row that says 2, while
        // forwarder(1) belongs to the one that says 1.
        Run(R"lua(
            heard = ""
            rows = list.Content.Transform.Children
            for i, row in ipairs(rows) do
                row.Owner:Get(Quillmark.Lua.UIEventListener).onClick = function() heard = heard .. (i - 1) .. " " end
            end
            list.Owner:Get(Quillmark.Lua.UIEventListener).onBeginDrag = function() heard = heard .. "list " end
            function forwarder(i) return rows[i + 1].Owner:Get(Quillmark.UI.FixScrollDrag) end)lua");
    }

    std::string Heard()
    {
        Pass(1); // clicks come at most twice a second
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }

    ScrollRect *mView;
};
}

TEST_F(Forwarder, LetsButtonsMoveTheirList)
{
    Click({200, 250});
    EXPECT_EQ(Heard(), "1 ");
    // The list follows only from the move that begins the drag: of ten moves of 6, the first two
    // are spent on that, and 60 - 12 = 48 remain.
    Drag({200, 250}, {0, 60});
    EXPECT_EQ(Look(*mView), "0@-48 1@52 2@152 3@252 4@352");
    EXPECT_EQ(Heard(), "");
    Click({200, 310});
    EXPECT_EQ(Heard(), "1 ");

    SceneObject &other = AddPart<ScrollRect>({0, 0}, {1, 1})->Owner();
    Lua().Globals().Set("scroller", other.Add<SlidewellUI::Slidewell::Slidewell>());
    // Now the row clicks although it was dragged, and a second scroller hears of the drag as well.
    // The expected words fix the order: the list, the scroller's begin, the click, the scroller's
    // end.
    Run(R"lua(
        scroller.onBeginDragDelegate = function() heard = heard .. "begin " end
        scroller.onEndDragDelegate = function() heard = heard .. "end " end
        forwarder(1).cDragClick, forwarder(1).bScrollEnable, forwarder(1).slidewell = true, true, scroller)lua");
    Drag({200, 310}, {0, 40});
    EXPECT_EQ(Heard(), "list begin 1 end ");
    Run("forwarder(1).bEnable = false");
    Drag({200, 350}, {0, -40});
    // This is where the drag before the last one left it: 48 + 40 - 12 = 76. The last one moved
    // nothing.
    EXPECT_EQ(Look(*mView), "0@-76 1@24 2@124 3@224 4@324");

    Heard();
    mView->SetEnabled(false); // as while its rows fade in
    Drag({200, 250}, {0, 20});
    EXPECT_EQ(Heard(), "");
    Click({200, 250});
    EXPECT_EQ(Heard(), "2 ");
    mView->SetEnabled(true);

    // A locked tab stays locked.
    Run("rows[3].Owner:Get(QuillToggle).IsInteractable = false");
    // The finger starts 150 below the view's top, on the row that lies from 124 to 224. That is
    // the locked one, which says 2.
    Drag({200, 250}, {0, 20});
    Run("assert(not rows[3].Owner:Get(QuillToggle).IsInteractable and rows[4].Owner:Get(QuillToggle).IsInteractable)");

    // A swipe across is for the page around the list, and neither the button nor the list hears of it.
    auto *page = SceneObject::Make("Page", mView->Transform().Parent())->Add<ScrollRect>();
    mView->Transform().SetParent(&page->Transform());
    page->Content = &mView->Owner();
    page->Movement = ScrollRect::EMovement::FREE;
    Run(R"lua(
        forwarder(3).bScrollEnable = true
        rows[4].Owner:Get(Quillmark.Lua.UIEventListener).onBeginDrag = function() heard = heard .. "row " end)lua");
    const float before = mView->Owner().MakeRect().AnchoredPosition().x;
    Drag({200, 150}, {60, 0});
    // The moves that begin the drag are lost here too, hence the wide margin: anything from 45 to
    // 75 passes.
    EXPECT_NEAR(mView->Owner().MakeRect().AnchoredPosition().x, before + 60, 15);
    EXPECT_EQ(Heard(), "");
    Click({200, 150});
    EXPECT_EQ(Heard(), "3 ");
}

TEST_F(Forwarder, GoesOnWhenTheListPutsItsButtonAway)
{
    Press({200, 150}, 0);
    MoveTo({200, 250}, 0);
    // The row under the finger, the one that says 2, goes away in the middle of the drag. The move
    // of 100 only began the drag, so the 50 that follow are all the list has moved by.
    Run("rows[3].Owner.Active = false");
    MoveTo({200, 300}, 0);
    EXPECT_EQ(Look(*mView), "0@-50 1@50 3@150 4@250 5@350");
    Frame::Run(0.1);
    Release({200, 300}, 0);
    EXPECT_EQ(Look(*mView), "0@-50 1@50 3@150 4@250 5@350");
    EXPECT_EQ(Heard(), "");
    Click({200, 300});
    EXPECT_EQ(Heard(), "1 ");

    // A button whose drag never ended comes back when the player lets go, but not for that click.
    Press({200, 300});
    Run("forwarder(1):QuillButtonEnable(false)");
    Release({200, 300});
    EXPECT_EQ(Heard(), "");
    Click({200, 300});
    EXPECT_EQ(Heard(), "1 ");
}

TEST_F(ListDesk, ButtonsMoveAListThatSnapsAsItsRowsDo)
{
    const SceneObject *object = AddList(R"({ "name": "Rows", "rect": { "SizeDelta": [400, 400] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect" },
            { "type": "SlidewellUI.Slidewell.Slidewell", "itemNearestEnable": true, "snapping": true,
              "snapVelocityThreshold": 50, "snapTweenTime": 0.2, "snapTweenType": "linear" },
            { "type": "Framework.UI.Component.V2.QuillEnhanceScrollView" }],
        "children": [{ "name": "Row", "active": false, "rect": { "SizeDelta": [400, 100] },
            "components": [{ "type": "Engine.Image" }, { "type": "Quillmark.UI.FixScrollDrag" }],
            "children": [{ "name": "Text", "components": [{ "type": "Engine.Label", "IsTarget": false }] }] }] })",
                                        "Framework.UI.Component.V2.QuillEnhanceScrollView");
    Lua().Globals().Set("row", &object->Transform().Find("Row")->Owner());
    Run("list:SetProtos({ row }) list:SetParam(20)");
    Pass(0.1);
    const auto *rows = object->Get<SlidewellUI::Slidewell::Slidewell>();
    Press({200, 100});
    MoveTo({200, 115});
    // Taken once the drag has begun, so that the 15 units spent on that don't count.
    const float begin = rows->ScrollPosition();
    for (int i = 1; i <= 100; ++i) // slowly, so that it could have come to rest
    {
        MoveTo({200, 115 + float(i)});
        // Each of these ten waits is as long as snapTweenTime, yet the list must keep to the
        // finger and not snap under it.
        if (i % 10 == 0) Pass(0.2);
        ASSERT_NEAR(rows->ScrollPosition() - begin, i, 0.1);
    }
    MoveTo({200, 245});
    Pass(1);
    Release({200, 245});
    Pass(1);
    EXPECT_EQ(rows->ScrollPosition(), 150) << "it snaps when the player lets go";
}
