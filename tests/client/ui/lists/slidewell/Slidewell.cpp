/*
 * Drives a scrolling list whose rows are filled by Lua scripts, and checks which rows it shows,
 * where they lie and which calls reach the scripts. Each test opens a list through the fixture,
 * moves it by touch, from C++ or from Lua, lets frames pass and reads the rows back, often as text
 * such as "3@-50": row 3 starts 50 before the edge of the view. Unless a test sets other sizes,
 * rows are 100 long in a view of 400, so expected places can be worked out by hand. Script calls
 * are gathered in a Lua log that is emptied when it is read. The fixture points at the list opened
 * last, so a test with two lists keeps its own pointers.
 */
#include "tests/client/ui/lists/ListDesk.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/lists/slidewell/QuillEnhanceScrollView.h"
#include "client/ui/widgets/ProgressBar.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

#include <random>

using namespace Engine;
using Framework::UI::Component::V2::QuillEnhanceScrollView;
using SlidewellUI::Slidewell::Slidewell;

namespace
{
/// Rows that show "Row n" and are filled by a script, in a view of 400 x 400.
class SlidewellTest : public ListDesk
{
protected:
    // aSettings is pasted straight behind the component's type, so it is either empty or begins
    // with a comma. aScript runs after the prototype and a plain fill callback are set and may
    // replace both; one frame then passes before the test goes on.
    void Open(const std::string &aSettings, const std::string &aScript)
    {
        SceneObject *object = AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] },
            "components": [{ "type": "Engine.Image" }, { "type": "Engine.RectMask" }, { "type": "Engine.ScrollRect" },
                { "type": "SlidewellUI.Slidewell.Slidewell")" +
                                          aSettings + R"( },
                { "type": "Framework.UI.Component.V2.QuillEnhanceScrollView" }],
            "children": [{ "name": "Row", "active": false, "rect": { "SizeDelta": [100, 100] },
                "components": [{ "type": "Engine.Image" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [
                    { "PartName": "text", "PartType": "Text", "ObjPart": "@Row/Text" }] }],
                "children": [{ "name": "Text", "components": [{ "type": "Engine.Label" }] }] }] })",
                                      "Framework.UI.Component.V2.QuillEnhanceScrollView");
        View = object->Get<ScrollRect>();
        Scroller = object->Get<Slidewell>();
        // note() joins its arguments with spaces, and take() joins the notes with commas and
        // empties the log. A test therefore sees just the calls since its last take(), and their
        // order is part of what it compares.
        Run(R"lua(
            log = {}
            function note(...) log[#log + 1] = table.concat({...}, " ") end
            function take() local all = table.concat(log, ", ") log = {} return all end
            row = Engine.SceneObject.Find("Canvas/List"):Get(Engine.ScrollRect).Owner.Transform:Find("Row").Owner
            list:SetProtos({ row })
            list:SetFillItemCallback(function(widgets, last, index) widgets.text.Text = tostring(index) end)
        )lua");
        Run(aScript);
        Frame::Run(0.02);
    }
    // The axis comes from the scroller's current direction, so the same text form serves vertical
    // and horizontal lists.
    std::string Seen() const
    {
        return Look(*View, Scroller->scrollDirection == SlidewellUI::Slidewell::ScrollDirectionEnum::Vertical);
    }
    // Puts "return" in front, so aExpression has to be an expression and not a statement. The
    // first result comes back as text; a nil is expected to read as an empty string.
    static std::string Ask(const std::string &aExpression)
    {
        return Lua().Run("return " + aExpression, "test").front().ToText();
    }

    // Both point into the list of the latest Open() and don't keep it alive. After DestroyNow() on
    // its owner they must not be used until the next Open() sets them again.
    ScrollRect *View = nullptr;
    Slidewell *Scroller = nullptr;
};
}

TEST_F(SlidewellTest, ShowsTheRightRowsWhateverMovesIt)
{
    // Rows are 50, 100 and 150 long in turn. Three of them with their gaps of 10 take 330, which
    // is the period that the check below counts in.
    Open(R"(, "spacing": 10, "padding": { "Top": 20 })",
         "list:SetCellInfoCallback(function(index) return 50 + index % 3 * 50, 0 end) list:SetParam(10000)");
    const auto check = [&](const char *aAfter)
    {
        SCOPED_TRACE(aAfter);
        const std::vector<SeenRow> rows = ListDesk::Seen(*View);
        // Leaves the lambda when nothing is seen, since front() and back() below need at least one
        // row.
        ASSERT_FALSE(rows.empty());
        EXPECT_LE(Scroller->GetActiveCellViews().size(), rows.size() + 1);
        const float before = Scroller->ScrollPosition();
        for (const SeenRow &row : rows)
        {
            const int index = std::stoi(row.Text);
            // Works out the start without asking the list. Row 5 is the third of the second group:
            // 20 + 330 + 2 * 60 + 50 = 520, where the extra 50 is there because the row before it
            // is 100 long and not 50.
            const float start = 20 + float(index / 3 * 330 + index % 3 * 60 + (index % 3 == 2 ? 50 : 0));
            // Positions go beyond a million here, where neighbouring floats are 0.125 apart, so a
            // tighter tolerance than half a unit would soon fail from rounding alone.
            EXPECT_NEAR(row.Start, start - before, 0.5) << index;
            EXPECT_NEAR(row.End - row.Start, 50 + index % 3 * 50, 0.5);
            // The address difference is the row's place in the vector, so this demands consecutive
            // numbers from the first one seen, with none left out or shown twice.
            EXPECT_EQ(index, std::stoi(rows.front().Text) + int(&row - rows.data()));
        }
        EXPECT_LE(rows.front().Start, std::max(20 - before, 10.f)); // no more room than that between two
        // The view ends at 400, and at most a gap of 10 may be open there.
        EXPECT_GE(rows.back().End, 390);
    };
    check("it was opened");
    Drag({200, 100}, {0, 250});
    // The first part of a drag starts it without scrolling: 25 of the 250 are missing here, and
    // 300 done in two steps scrolls by 150 in the next test.
    EXPECT_NEAR(Scroller->ScrollPosition(), 225, 0.1);
    check("a drag");
    Throw({200, 50}, {0, 300});
    for (int i = 0; i < 30; ++i)
    {
        Frame::Run(0.02);
        check("a throw");
    }
    Press({200, 200}); // stops it
    Release({200, 200});
    View->SetVerticalPosition(0.5f);
    Frame::Run(0.02);
    check("a jump of the scroll rect");
    // Close to the far end: row 9999 starts at 20 + 3333 * 330 = 1099910 and ends at 1099960, so
    // the furthest position is 1099560.
    Run("list:SetScrollPosition(1099000)");
    check("a script");
    Run("list:JumpToDataIndex(0, true)");
    check("a jump to the start");
    EXPECT_EQ(ListDesk::Seen(*View).front().Text, "0");
}

TEST_F(SlidewellTest, CallsScriptsInTheirOrder)
{
    // The size is given as the string "100" on purpose, as scripts may do; it has to count as a
    // number.
    Open("", R"lua(
        list:SetCellInfoCallback(function(index) note("size", index) return "100", 0 end)
        list:SetFillItemCallback(function(widgets, last, index)
            note("fill", last, index)
            widgets.text.Text = index
        end)
        list:SetRecycleCellCallBack(function(index) note("free", index) end)
        list:SetOnBeginDragCallback(function() note("begin") end)
        list:SetOnEndDragCallback(function() note("end") end)
        list:AddScrollRectValueChangeListener(function(x, y) note("at", math.floor(y * 1000 + 0.5)) end)
        list:SetParam(7, 0, -1))lua");
    // Every size is asked before the first fill. Five rows are filled though four fit, because row
    // 4 begins exactly at the edge of 400. The first number of a fill is the row the widgets held
    // before, 0 for new ones.
    EXPECT_EQ(Ask("take()"), "size 0, size 1, size 2, size 3, size 4, size 5, size 6, fill 0 0, fill 0 1, fill 0 2, "
                             "fill 0 3, fill 0 4, at 1000");
    // Seven rows are 700 long, so the list can scroll by 300. The drag moves it by 150, which is
    // the 500 in the log; row 0 leaves, and its widgets come back as row 5.
    Drag({200, 50}, {0, 300}, 2);
    EXPECT_EQ(Ask("take()"), "begin, free 0, fill 0 5, at 500, end");
    Drag({200, 350}, {0, -300}, 2);
    EXPECT_EQ(Ask("take()"), "begin, free 5, fill 5 0, at 1000, end");

    {
        const ExpectedLine line("cellView.dataIndex "); // scripts' authors know it from there
        // Rows 0 to 4 are active again after the drag back, yet the answer is 1 to 5: this list
        // counts from one, unlike the index that callbacks get.
        EXPECT_EQ(Ask("table.concat(list:GetActiveCellIndexList(), ' ')"), "1 2 3 4 5");
    }
    Run("list:AddItem() list:RefreshActiveCellViews()");
    // Adding asks for the size of the new row alone. The refresh then fills the active rows where
    // they are, so the old and new number are the same in each call.
    EXPECT_EQ(Ask("take()"), "size 7, fill 0 0, fill 1 1, fill 2 2, fill 3 3, fill 4 4");
    Run("list:SetScrollPosition(250) take() list:DeleteItem(true)");
    // The deletion frees the rows, asks for all sizes anew and fills rows 2 to 6 at the old
    // position of 250. After that it goes to the start, where the widgets of 5 and 6 are used
    // again for 1 and 0.
    EXPECT_EQ(Ask("take()"), "free 2, free 3, free 4, free 5, free 6, size 0, size 1, size 2, size 3, size 4, size 5, "
                             "size 6, fill 2 2, fill 3 3, fill 4 4, fill 5 5, fill 6 6, free 5, free 6, fill 5 1, "
                             "fill 6 0");
    Frame::Run(0.02);
    EXPECT_EQ(Seen(), "0@0 1@100 2@200 3@300");
}

TEST_F(SlidewellTest, GoesRoundWithoutASeam)
{
    struct Case
    {
        const char *Name;
        int Rows;
        float Spacing;
        int Padding;
        bool IsVertical;
    };
    // The lengths matter: 9 rows are longer than the view, 4 fill it exactly, and 2 or 1 have to
    // appear several times at once to leave no hole.
    for (const Case &loop : {Case{"long", 9, 10, 30, true},
                             {"just the view", 4, 0, 0, true},
                             {"short", 2, 6, 0, true},
                             {"one", 1, 0, 0, false},
                             {"across", 7, 10, 5, false}})
    {
        SCOPED_TRACE(loop.Name);
        const std::string padding = std::to_string(loop.Padding);
        Open(R"(, "loop": true, "spacing": )" + std::to_string(loop.Spacing) + R"(, "padding": { "Top": )" + padding +
                 R"(, "Left": )" + padding + "}" + (loop.IsVertical ? "" : R"(, "scrollDirection": "Horizontal")"),
             "list:SetParam(" + std::to_string(loop.Rows) + ")");
        // turn is the way after which the loop looks the same again; in the first case it is 9 *
        // 110 = 990.
        const float step = 100 + loop.Spacing, turn = step * float(loop.Rows);
        const auto place = [&]
        {
            const std::vector<SeenRow> rows = ListDesk::Seen(*View, loop.IsVertical);
            EXPECT_LE(rows.front().Start, loop.Spacing + 0.1f);
            EXPECT_GE(rows.back().End, 400 - loop.Spacing - 0.1f);
            for (size_t i = 1; i < rows.size(); ++i)
            {
                EXPECT_NEAR(rows[i].Start, rows[i - 1].Start + step, 0.1);
                // Behind the last row comes row 0. With a single row this asks for 0 after 0, as
                // (0 + 1) % 1 is 0.
                EXPECT_EQ(std::stoi(rows[i].Text), (std::stoi(rows[i - 1].Text) + 1) % loop.Rows);
            }
            // Gives the position within the turn from what is seen, not from the scroller's own
            // number, which may leap when the loop wraps. Row 3 at -50 with a step of 110 gives
            // 330 + 50 = 380.
            return float(std::stoi(rows.front().Text)) * step - rows.front().Start;
        };
        float last = place();
        const auto moved = [&]
        {
            // The remainder picks the shortest way round, so passing the seam isn't taken for a
            // leap: from 980 to 10 with a turn of 990 is -970, which becomes 20. This holds as
            // long as one move stays below half a turn.
            const float now = place(), way = std::remainder(now - last, turn);
            last = now;
            return way;
        };

        // Upwards and to the left are the directions in which a list goes forward, so a positive
        // way means forward on both axes.
        const Vector2 by = loop.IsVertical ? Vector2(0, 1) : Vector2(-1, 0);
        for (const float way : {9.f, -9.f, 30.f, -30.f})
        {
            // Centres the ten moves on the middle of the view. With a way of 30 the finger goes
            // from 50 to 350 and never leaves the list.
            const Vector2 from = Vector2(200) - by * way * 5.f;
            Press(from);
            for (int i = 1; i <= 10; ++i)
            {
                MoveTo(from + by * way * float(i));
                const float now = moved();
                // The first three moves are exempt because the start of a drag may swallow some of
                // the way; from then on the rows have to follow the finger exactly, also across
                // the seam.
                EXPECT_TRUE(i <= 3 || std::abs(now - std::remainder(way, turn)) < 0.1f) << way << ": " << now;
            }
            Release(from + by * way * 10.f);
            float before = moved();
            for (int i = 0; i < 60; ++i)
            {
                Frame::Run(0.02);
                const float now = moved();
                EXPECT_LE(std::abs(now), std::abs(before) + 0.3) << way; // ever slower
                // It may come to rest but not turn back; the product is negative when the movement
                // is against the throw, and 0.3 of a unit is allowed for rounding.
                EXPECT_GE(now * way, -0.3f * std::abs(way));
                before = now;
            }
        }
        View->StopMovement();
        // From anywhere in a row to the middle of the next first one, and then all the way back to the one before.
        for (const int way : {1, -1})
        {
            // The direction 2 is used for the way forward and 1 for the way back. The second jump
            // goes to the row that is already in the middle, so it has to travel a whole turn
            // instead of staying.
            Run("list.tweenData.tweenType = 1 list.tweenData.tweenTime = 1 list.tweenData.loopJumpDirection = " +
                std::string(way > 0 ? "2" : "1") + " list:JumpToDataIndex(0)");
            float sum = moved();
            for (int i = 0; i < 60; ++i)
            {
                Frame::Run(0.02);
                const float now = moved() * float(way);
                EXPECT_GE(now, -0.1);
                // The jump lasts a second, which is 50 frames of 0.02. Even the longest way
                // allowed, a turn and a half, spread evenly over them bounds what one frame may
                // add; a leap at the seam would exceed it.
                EXPECT_LT(now, turn * 1.5f / 50 + 0.1f);
                sum += now;
            }
            EXPECT_LE(sum, turn * (way > 0 ? 1.5f : 1) + 0.1f);
            EXPECT_GE(sum, way > 0 ? 0 : turn - 0.1f);
            // The middle of the view is 200 on from its start, and the middle of row 0 is 50 on
            // from the row's. With a turn of 990 the position is 840, and 840 + 150 is one whole
            // turn.
            EXPECT_NEAR(std::remainder(last + 200 - 50, turn), 0, 0.1); // its middle in that of the view
        }
        DestroyNow(&View->Owner());
    }
}

TEST_F(SlidewellTest, SnapsACellToItsPlace)
{
    Open(R"(, "itemNearestEnable": true, "snapping": true, "spacing": 20, "snapUseCellSpacing": true)", R"lua(
        list:SetSnapCallback(function(index) note("snapped", index) end)
        list:SetChangeNearestSnapCallback(function(index) nearest = index end)
        list:SetParam(50))lua");
    Throw({200, 100}, {0, 200});
    // While the throw still carries the list nothing has snapped yet; the call comes once, after
    // it has settled.
    EXPECT_EQ(Ask("take()"), "");
    Pass(4);
    const int row = std::stoi(Ask("nearest"));
    EXPECT_EQ(Ask("take()"), "snapped " + std::to_string(row));
    const auto middle = [&](int aRow)
    {
        for (const SeenRow &seen : ListDesk::Seen(*View))
            if (seen.Text == std::to_string(aRow)) return (seen.Start + seen.End) / 2;
        // A row that isn't seen gives 0, which fails the comparisons with 200 below instead of
        // passing unnoticed.
        return 0.f;
    };
    EXPECT_NEAR(middle(row), 200, 0.01);

    // A finger stops the jump in its middle; the next one still settles.
    Drag({200, 200}, {0, 80}, 2);
    Pass(0.06);
    // Makes sure that the finger really meets a running jump; otherwise the checks after it would
    // prove nothing.
    EXPECT_TRUE(Scroller->IsTweening());
    Press({200, 200});
    MoveTo({200, 230});
    EXPECT_FALSE(Scroller->IsTweening());
    MoveTo({200, 250});
    Release({200, 250});
    Pass(4);
    EXPECT_NEAR(middle(std::stoi(Ask("nearest"))), 200, 0.01);
    EXPECT_FALSE(Scroller->IsTweening());
    EXPECT_EQ(View->Velocity, Vector2(0));

    // It stays with the second finger once the first has left.
    for (const int finger : {0, 1})
    {
        Press({200, 200}, finger);
        MoveTo({200, 170}, finger);
        MoveTo({200, 150}, finger);
    }
    // Both fingers are down here. The release of the first must neither scroll nor snap, so the
    // position has to be equal to the last bit after a whole second.
    const float held = Scroller->ScrollPosition();
    Release({200, 150}, 0);
    Pass(1);
    EXPECT_EQ(Scroller->ScrollPosition(), held);
    Release({200, 150}, 1);
    Pass(4);
    EXPECT_NEAR(middle(std::stoi(Ask("nearest"))), 200, 0.01);

    // A finger that moves the page around it doesn't disturb it.
    SceneObject *page = SceneObject::Make("Page", View->Transform().Parent());
    page->Add<ScrollRect>();
    View->Transform().SetParent(&page->Transform());
    // The log is emptied just before the jump, so a "held" in it could only come from the drag
    // below.
    Run(R"lua(
        list:SetOnBeginDragCallback(function() note("held") end)
        list.tweenData.tweenType = 1 list.tweenData.tweenTime = 1 take() list:JumpToDataIndex(40))lua");
    Pass(0.3);
    Drag({200, 200}, {80, 0});
    EXPECT_EQ(Ask("take()"), "");
    Pass(4);
    EXPECT_NEAR(middle(std::stoi(Ask("nearest"))), 200, 0.01);
}

TEST_F(SlidewellTest, LetsScriptsDoAnythingInTheMiddle)
{
    // What a script does once while the list goes to row 5, and what is seen after that.
    struct Case
    {
        const char *Act, *Seen;
    };
    constexpr const char *STAYS = "5@0 6@100 7@200 8@300", *START = "0@0 1@100 2@200 3@300";
    constexpr Case CASES[] = {
        {"list:RefreshActiveCellViews()", STAYS},
        {"list:ReloadData(0)", START},
        {"list:SetParam(3)", "0@0 1@100 2@200"},
        {"list:SetParam(0)", ""},
        {"list:Clear()", ""},
        {"list:Clear() list:SetFillItemCallback(write) list:SetParam(9)", START},
        {"list:JumpToDataIndex(50, true)", "50@0 51@100 52@200 53@300"},
        {"list:SetScrollPosition(0)", START},
        {"list:AddItem() list:InsertItem() list:DeleteItem()", STAYS},
        {"scroller:ClearAll() scroller:ReloadData(0)", START},
        {"scroller.loop = true", STAYS},
        {"scroller:ToggleLoop()", STAYS},
        {"list.Owner.Active = false list.Owner.Active = true", STAYS},
        {"list.Owner:Destroy()", nullptr},
        {"list.Owner:DestroyNow()", nullptr},
        {"error('oops')", STAYS},
    };
    // Each act runs inside a fill, a recycle and a size callback, the places where the list is in
    // the middle of changing its own rows.
    for (const char *moment : {"fill", "recycle", "size"})
        for (const Case &act : CASES)
        {
            SCOPED_TRACE(std::string(moment) + ": " + act.Act);
            // Lives until the end of the pass, so the line is expected during both the opening and
            // the scrolling. The error must be reported and not end the list's work.
            std::optional<ExpectedLine> oops;
            if (std::string(act.Act).starts_with("error")) oops.emplace("oops");
            // at() clears armed before it acts, so callbacks that the act itself sets off don't
            // act again. Going to position 500 recycles row 0 and fills row 6, which is why those
            // two indices trigger it. write() sets the text first, so an error in at() leaves a
            // finished row.
            Open("", R"lua(
                scroller = list.Owner:Get(SlidewellUI.Slidewell.Slidewell)
                armed = nil
                function at(moment, index)
                    if armed ~= moment or index ~= (moment == "recycle" and 0 or 6) then return end
                    armed = nil
                    )lua" +
                         std::string(act.Act) + R"lua(
                end
                function write(widgets, last, index)
                    widgets.text.Text = index
                    at("fill", index)
                end
                list:SetFillItemCallback(write)
                list:SetRecycleCellCallBack(function(index) at("recycle", index) end)
                list:SetCellInfoCallback(function(index) at("size", index) return 100, 0 end)
                list:SetParam(100))lua");
            // A Ref becomes empty when its object is destroyed, which the raw View doesn't; it is
            // what tells afterwards whether the list has survived.
            const Ref<ScrollRect> view = View;
            Run("armed = '" + std::string(moment) + "'");
            // Scrolling alone doesn't ask for sizes. For that moment the count is set and the list
            // resized, which asks for row 6 again.
            Run(moment == std::string("size") ? "list:SetScrollPosition(500) list:SetTotalNum(100) scroller:Resize()"
                                              : "list:SetScrollPosition(500)");
            Frame::Run(0.02);
            Frame::Run(0.02);
            // An empty answer means that armed is nil, so the act really ran; without this a
            // moment that never came would pass for the acts that change nothing.
            EXPECT_EQ(Ask("armed"), "");
            EXPECT_EQ(bool(view), act.Seen != nullptr);
            if (!view || !act.Seen) continue;
            EXPECT_EQ(Seen(), act.Seen);
            EXPECT_LE(Scroller->GetActiveCellViews().size(), 5u);
            size_t alive = 0;
            for (const Transform *row : View->Content->Transform().Children()) alive += row->Owner().Active();
            // Rows that were taken out of use have to be inactive; an active child that the
            // scroller doesn't know would stay on the screen.
            EXPECT_EQ(alive, Scroller->GetActiveCellViews().size()); // nothing is left behind
            DestroyNow(&view->Owner());
        }
}

TEST_F(SlidewellTest, FillsItsRowsAnewAfterAJump)
{
    // The text depends on chosen and not on the index alone, so rows that stay in view show an old
    // mark unless they are filled again.
    Open("", R"lua(
        chosen = 1
        list:SetFillItemCallback(function(widgets, last, index)
            widgets.text.Text = index .. (index == chosen and "!" or "")
        end)
        list:SetParam(20)
        function choose(index, seconds)
            chosen, list.tweenData.tweenTime = index, seconds
            list:JumpToDataIndex(index)
        end)lua");
    EXPECT_EQ(Seen(), "0@0 1!@100 2@200 3@300");
    Run("choose(2, 0)");
    // Row 2 has its middle at 250, and the view has its own at 200, so the position is 50. Row 1
    // was in view all the time and still has to lose its mark.
    EXPECT_EQ(Seen(), "0@-50 1@50 2!@150 3@250 4@350");
    Run("list.tweenData.tweenType = SlidewellUI.Slidewell.Slidewell.TweenType.linear choose(3, 0.1)");
    Pass(0.2);
    EXPECT_EQ(Seen(), "1@-50 2@50 3!@150 4@250 5@350");
}

TEST_F(SlidewellTest, JumpsToRows)
{
    Open("", "list:SetJumpCompleteCallback(function() note('there') end) list:SetParam(100000)");
    struct Case
    {
        const char *Jump, *Seen;
        const char *Warning = nullptr;
    };
    // With true the row goes to the start of the view, without it to the middle: row 50 has its
    // middle at 5050, which gives 4850 and so row 48 at -50. Results are held within the ends, so
    // row 1 would need -50 and gets 0. SetParam(10, 5, -1) lands on 300, half of the 600 that ten
    // rows can scroll.
    for (const Case &jump :
         {Case{"list:JumpToDataIndex(50, true)", "50@0 51@100 52@200 53@300"},
          {"list:JumpToDataIndex(50)", "48@-50 49@50 50@150 51@250 52@350"},
          {"list:JumpToDataIndex(99999)", "99996@0 99997@100 99998@200 99999@300"},
          {"list:JumpToDataIndex(99998, true)", "99996@0 99997@100 99998@200 99999@300"},
          {"list:JumpToDataIndex(1)", "0@0 1@100 2@200 3@300"},
          {"list:JumpToDataIndex(100000, true)", "99996@0 99997@100 99998@200 99999@300", "100000 of"},
          {"list:JumpToDataIndex(-1, true)", "0@0 1@100 2@200 3@300", "-1 of"},
          {"scroller:JumpToDataIndex(70, 1, 1)", "67@0 68@100 69@200 70@300"},
          {"list:ReloadData(1)", "99996@0 99997@100 99998@200 99999@300"},
          {"list:SetParam(10, 5, -1)", "3@0 4@100 5@200 6@300"}})
    {
        SCOPED_TRACE(jump.Jump);
        std::optional<ExpectedLine> warning;
        if (jump.Warning) warning.emplace(jump.Warning);
        Run(std::string("scroller = list.Owner:Get(SlidewellUI.Slidewell.Slidewell) ") + jump.Jump);
        EXPECT_EQ(Seen(), jump.Seen);
        Frame::Run(0.02);
        EXPECT_EQ(Seen(), jump.Seen); // nothing pulls it away
    }
    // As many calls as there are jumps of list without true; the others in the table don't report.
    EXPECT_EQ(Ask("take()"), "there, there, there");

    // Slowly.
    Run("list.tweenData.tweenType = SlidewellUI.Slidewell.Slidewell.TweenType.easeOutBounce list:JumpToDataIndex(8)");
    float highest = 0;
    for (int i = 0; i < 30; ++i)
    {
        Frame::Run(0.02);
        highest = std::max(highest, Scroller->ScrollPosition());
    }
    // The ten rows left by the last case can scroll by 600, and the middle of row 8 would need
    // 650. The bounce must not carry the list past that end on its way.
    EXPECT_LE(highest, 600);
    EXPECT_EQ(Seen(), "6@0 7@100 8@200 9@300");
    EXPECT_EQ(Ask("take()"), "there");
    // A quadratic start covers a quarter of the way at half the time, and a quarter of 8 is 2.
    EXPECT_EQ(Ask("SlidewellUI.Slidewell.Slidewell.easeInQuad(0, 8, 0.5)"), "2");
}

TEST_F(SlidewellTest, ShowsOtherEntriesOnceItBeginsAnew)
{
    Open("", "list:SetParam(10)");
    // The bar sits on a row object that the list uses again, so it can still be read after the
    // list has been given new entries.
    auto *bar = Scroller->GetActiveCellViews().front()->Owner().Add<ProgressBar>();
    bar->SetProgress(0);
    bar->PlayProgressAnimation(0, 1, 10, true, {}, {}, false);
    Run("list:RefreshActiveCellViews()");
    // A refresh shows the same entries, so it must not push a running animation to its end;
    // SetParam below begins anew, and there the bar has to be at its final value of 1.
    EXPECT_EQ(bar->Progress(), 0);
    Run("list.Owner.Active = false list:SetParam(10)");
    EXPECT_EQ(bar->Progress(), 1);
}

TEST_F(SlidewellTest, IsThereWhenItIsSeenAgain)
{
    Open(R"(, "scrollDirection": "Horizontal")", R"lua(
        list:SetJumpCompleteCallback(function() note("there") end)
        list.tweenData.tweenType = 1
        list:SetParam(10))lua");
    // The list is hidden in the middle of its jump. If nothing happens meanwhile, it stands at the
    // target as soon as it is back, row 5 in the middle at position 350, and reports the jump. If
    // it was moved while hidden, the newer position wins and the jump ends without a call.
    for (const auto &[meanwhile, seen, told] :
         {std::array{"", "3@-50 4@50 5@150 6@250 7@350", "there"},
          std::array{"list:SetScrollPosition(200)", "2@0 3@100 4@200 5@300", ""},
          std::array{"list.Owner:Get(Engine.ScrollRect).HorizontalPosition = 0.5", "3@0 4@100 5@200 6@300", ""}})
    {
        Run("list:SetScrollPosition(0) list:JumpToDataIndex(5)");
        Pass(0.1);
        Run("list.Owner.Active = false");
        Pass(0.1);
        // The assertion in the script makes sure that nothing is reported while the list is still
        // hidden.
        Run(std::string(meanwhile) + " assert(take() == '') list.Owner.Active = true");
        Pass(0.02);
        EXPECT_EQ(Seen(), seen);
        Pass(1);
        EXPECT_EQ(Seen(), seen);
        EXPECT_EQ(Ask("take()"), told);
    }
}

TEST_F(SlidewellTest, StaysWhereItWasSentLast)
{
    Open("", "list.tweenData.tweenType = 1 scroller = list.Owner:Get(SlidewellUI.Slidewell.Slidewell) "
             "list:SetParam(100)");
    constexpr const char *START = "0@0 1@100 2@200 3@300";
    // Each of these has to end both a throw and a running jump. A jump left alive would pull the
    // list towards 5850, the place for the middle of row 60, so the rows are compared at once and
    // again after a second.
    for (const auto &[send, seen] : std::initializer_list<std::pair<const char *, const char *>>{
             {"list:SetScrollPosition(0)", START},
             {"list:JumpToDataIndex(0, true) list:JumpToDataIndex(60) list:SetScrollPosition(0)", START},
             {"scroller.ScrollPosition = 0", START},
             {"list:SetParam(99)", START},
             {"list:ReloadData(0)", START},
             {"list:DeleteItem(true)", START},
             {"list:JumpToDataIndex(0, true)", START},
             {"scroller:JumpToDataIndex(0) scroller:JumpToDataIndex(0)", START},
             {"list:SetParam(100, 100, 100)", "96@0 97@100 98@200 99@300"}})
        for (const bool isThrown : {true, false})
        {
            SCOPED_TRACE(std::string(isThrown ? "a throw, " : "a jump, ") + send);
            // Puts the list at 3000 so that every pass begins far from both ends, whatever the one
            // before it has left.
            Run("list:SetParam(100) list:SetScrollPosition(3000)");
            if (isThrown) Throw({200, 100}, {0, 200});
            else Run("list:JumpToDataIndex(60)");
            Pass(0.1);
            Run(send);
            EXPECT_EQ(Seen(), seen);
            Pass(1);
            EXPECT_EQ(Seen(), seen);
        }
}

TEST_F(SlidewellTest, GoesItsWayThoughItAndAnotherFollowEachOther)
{
    for (const auto &[settings, factor] : {std::pair("", 3), std::pair(R"(, "loop": true)", 1)})
    {
        const auto open = [&](const std::string &aName, int aRows)
        {
            // The global list belongs to whichever was opened last, so each one is also kept under
            // a name of its own.
            Open(settings,
                 "list.tweenData.tweenType = 1 list:SetParam(" + std::to_string(aRows) + ") " + aName + " = list");
            return std::pair(Scroller, aName);
        };
        const std::array lists{open("first", 300), open("second", 300 / factor)};
        const auto move = [&](int aList)
        {
            const auto &[list, name] = lists[size_t(aList)];
            // Moves the other list aside, because both are opened in the same place and the touch
            // has to reach the one under test.
            for (const auto &[other, _] : lists)
                other->Owner().MakeRect().SetAnchoredPosition({other == list ? 0 : 1000, 0});
            std::string places;
            for (const bool isThrown : {true, false})
            {
                Run(name + ":JumpToDataIndex(0, true)");
                Pass(0.1);
                if (isThrown) Throw({200, 100}, {0, 200});
                else Run(name + ":JumpToDataIndex(60)");
                Pass(1);
                places += std::to_string(std::lround(list->ScrollPosition())) + " ";
            }
            return places;
        };
        // Measured before the listeners exist. Afterwards each list gets its own position back by
        // way of the other, and that echo must neither stop a throw or a jump nor change where it
        // ends.
        const std::array alone{move(0), move(1)};
        Run("factor = " + std::to_string(factor) + R"lua(
            first:AddScrollRectValueChangeListener(function()
                second:SetScrollPosition(first:GetScrollPosition() / factor)
            end)
            second:AddScrollRectValueChangeListener(function()
                first:SetScrollPosition(second:GetScrollPosition() * factor)
            end))lua");
        for (const int i : {0, 1}) EXPECT_EQ(move(i), alone[size_t(i)]) << lists[size_t(i)].second << settings;
        for (const auto &[list, _] : lists) DestroyNow(&list->Owner());
    }
}

TEST_F(SlidewellTest, ShowsOtherRowsInItsPlace)
{
    // As long as before, as with the latest fifty messages.
    Open("", "list:SetParam(50, 50, 50)");
    // The third argument of SetParam caps the rows at 50, so an insertion changes what the rows
    // stand for but not the length, and the view stays at the end.
    for (const char *change : {"list:InsertItem()", "list:InsertItem() list:DeleteItem() list:InsertItem()"})
    {
        Run(change);
        EXPECT_EQ(Seen(), "46@0 47@100 48@200 49@300");
        Frame::Run(0.02);
        EXPECT_EQ(Seen(), "46@0 47@100 48@200 49@300");
    }
    // A script that sends it elsewhere from inside its call, and then writes what it was to write.
    Run(R"lua(list:SetFillItemCallback(function(widgets, _, index)
            if index == 48 then list:SetScrollPosition(0) end
            widgets.text.Text = tostring(index)
        end)
        list:RefreshActiveCellViews())lua");
    EXPECT_EQ(Seen(), "0@0 1@100 2@200 3@300");
    // Who flies over them goes on.
    Throw({200, 300}, {0, -200});
    const Vector2 speed = View->Velocity;
    Run("list:InsertItem()");
    // Compared for equality: the insertion must leave the speed of the throw entirely alone.
    EXPECT_EQ(View->Velocity, speed);
}

TEST_F(SlidewellTest, GoesOnWithWhatMakesNoSense)
{
    struct Case
    {
        const char *Act, *Seen;
        const char *Warning = nullptr;
    };
    constexpr const char *START = "0@0 1@100 2@200 3@300";
    // Numbers that are zero, negative, infinite or not numbers at all, missing prototypes and
    // calls in an odd order. A case with no expected rows checks just the bound on active rows;
    // with a spacing of -100 a thousand rows would lie on top of each other in one view.
    constexpr Case CASES[] = {
        {"list:SetParam(-5)", "", "-5 rows"},
        {"list:SetParam(10, 50)", "6@0 7@100 8@200 9@300", "row 50 of 10"},
        {"list:SetParam(0, 0, 0)", ""},
        {"list:SetParam(50, 0, 3)", "0@0 1@100 2@200"},
        {"list:SetParam(50, 0, 3) list:SetParam(50, 0, -1)", START}, // no cap is no cap
        {"list:SetParam('10', nil, nil)", START},
        {"list.CellViewSize = 0 list:SetParam(100000)", "", "0 long"},
        {"list.CellViewSize = 0/0 list:SetParam(10)", START, "long"},
        {"info(0) list:SetParam(100000)", "", "row 0 can't be 0 long"},
        {"info(-4) list:SetParam(9)", "", "-4 long"},
        {"info(1/0) list:SetParam(9)", START, "long"},
        {"info(nil) list:SetParam(9)", START, "long"},
        {"info('x') list:SetParam(9)", START, "row 0: a Lua function gave a string"},
        {"info('100', '0') list:SetParam(9)", START},
        {"info(100, 7) list:SetParam(9)", "", "prototype 7"},
        {"info(100, -1) list:SetParam(9)", "", "prototype -1"},
        {"info(0.001) list:SetParam(9)", ""},
        {"list:SetProtos({}) list:SetParam(9)", "", "prototype 0"},
        {"list:SetProtos({ Engine.SceneObject('Bare') }) list:SetFillItemCallback(nil) list:SetParam(9)", ""},
        {"list:SetCellInfoCallback(function() error('oops') end) list:SetParam(9)", START, "oops"},
        {"list:SetParam(9) list:SetScrollPosition(0/0)", START, "no number"},
        {"list:SetParam(9) list:SetLookHeadAndTail('much') list:SetLookHeadAndTail()", START},
        {"list:SetParam(9) list:SetLookHeadAndTail(Engine.Vector2(-150, 150))", START},
        {"list:SetParam(9) list.tweenData = nil list:JumpToDataIndex(0)", START},
        {"scroller.spacing = -100 list:SetParam(1000)", nullptr},
        {"scroller.loop = true list:SetParam(0)", ""},
        {"scroller.loop = true info(0) list:SetParam(5)", "", "0 long"},
        {"scroller.spacing = 0/0 list:SetParam(9)", START},
        {"scroller.loop = true list:SetParam(9) scroller.lookAheadAfter = 0/0 scroller:JumpToDataIndex(0, 0/0, 0/0)",
         START, "no number"},
        {"list:SetParam(9) scroller.Container.Owner:DestroyNow() list:SetParam(9)", START},
        {"list:JumpToDataIndex(3) list:DeleteItem() list:AddItem(7)", "", "3 of 0"},
        {"list:Clear() list:Clear() list:RefreshActiveCellViews() scroller:Snap() scroller:Resize()", ""},
    };
    for (const Case &act : CASES)
    {
        SCOPED_TRACE(act.Act);
        std::optional<ExpectedLine> warning;
        // Set up before Open(), since the act is part of the script that Open() runs.
        if (act.Warning) warning.emplace(act.Warning);
        // info() makes the size callback return exactly the values it is given, so a case can hand
        // over nil, text or an infinite size. It has to be defined ahead of the act that calls it.
        Open("",
             "function info(...) local all = {...} list:SetCellInfoCallback(function() return table.unpack(all) end) "
             "end scroller = list.Owner:Get(SlidewellUI.Slidewell.Slidewell) " +
                 std::string(act.Act));
        Frame::Run(0.02);
        EXPECT_TRUE(!act.Seen || Seen() == act.Seen) << Seen();
        EXPECT_LE(Scroller->GetActiveCellViews().size(), 410u);
        DestroyNow(&View->Owner());
    }
    // The global list still refers to the last list, which was destroyed above; a call on it has
    // to raise an error that C++ can catch.
    EXPECT_THROW(Run("list:SetParam(5)"), LuaError); // it has ended
}

TEST_F(SlidewellTest, OutlivesAnyNumber)
{
    for (const char *settings : {"", R"(, "loop": true)"})
    {
        Open(settings, "list:SetParam(5000)");
        ExpectToOutliveAnyNumber(*View);
    }
}

TEST_F(SlidewellTest, OutlivesTheScriptsThatFillIt)
{
    Open(R"(, "loop": true, "itemNearestEnable": true, "snapping": true)", R"lua(
        list:SetCellInfoCallback(function(index) return 100, 0 end)
        for _, name in ipairs({ "SetRecycleCellCallBack", "SetSnapCallback", "SetChangeNearestSnapCallback",
                                "AddScrollRectValueChangeListener", "SetOnBeginDragCallback", "SetOnEndDragCallback",
                                "SetJumpCompleteCallback" }) do
            list[name](list, function() end)
        end
        list.lua_adapter = { any = "thing" }
        list:SetParam(20))lua");
    const std::string before = Seen();
    using Quillmark::Framework::LuaIntegration::LuaGlobalState;
    // The list still holds callbacks of the state that ends here. The throw and the snap after it
    // would call them, and must get by without.
    LuaGlobalState::Instance().Destroy(); // as the game begins anew
    Throw({200, 100}, {0, 200});
    Pass(3);
    // A snapped row lies in the middle from 150 to 250, so rows start at -50, 50, 150, 250 and
    // 350, which makes five.
    EXPECT_EQ(Scroller->GetActiveCellViews().size(), 5u);
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    // The new state knows none of the old globals, so list is set by hand. The prototype isn't set
    // again; the list keeps the one it had.
    Lua().Globals().Set("list", View->Owner().Get<QuillEnhanceScrollView>());
    Run("list:SetFillItemCallback(function(widgets, last, index) widgets.text.Text = index end) list:SetParam(9)");
    EXPECT_EQ(Seen(), "0@0 1@100 2@200 3@300");
}

TEST_F(SlidewellTest, FollowsItsSettings)
{
    Open(R"(, "maxVelocity": 100)", "list:SetParam(20)");
    Throw({200, 100}, {0, 200});
    Frame::Run(0.02);
    // The throw would be far faster than 100; the tolerance leaves room for the slowing down in
    // the frame that has passed.
    EXPECT_NEAR(View->Velocity.y, 100, 10);
    View->StopMovement();

    // As much again as is seen, on both sides.
    Run("list:SetLookHeadAndTail(Engine.Vector2(400, 400)) list:SetScrollPosition(800)");
    EXPECT_EQ(Scroller->StartDataIndex(), 4);
    // With 400 more on both sides the range is 400 to 1600. Row 3 ends at 400 and is out, while
    // row 16 starts at 1600 and is in, as row 4 is when a plain list opens.
    EXPECT_EQ(Scroller->EndDataIndex(), 16);
    EXPECT_EQ(Seen(), "8@0 9@100 10@200 11@300");
    Run("list:SetScrollPosition(1250)");
    // The 20 rows are 2000 long, so 350 remain below the view at 1250 and 250 at 1350; the answer
    // changes between the two.
    EXPECT_EQ(Ask("list:CheckContainerBorderOverBottom()"), "True");
    Run("list:SetScrollPosition(1350)");
    EXPECT_EQ(Ask("list:CheckContainerBorderOverBottom()"), "False");

    // A loop that opens while it is dragged shows the same rows, and is one again afterwards.
    Scroller->loopWhileDragging = false;
    Scroller->maxVelocity = 0;
    View->VerticalScrollbar = SceneObject::Make("Bar", &View->Transform())->Add<Scrollbar>();
    Run("list:SetScrollPosition(850) list:SetLoopModel(true)");
    EXPECT_EQ(Seen(), "8@-50 9@50 10@150 11@250 12@350");
    EXPECT_FALSE(View->VerticalScrollbar->Owner().Active());
    Press({200, 200});
    MoveTo({200, 250});
    MoveTo({200, 300});
    // The first move of 50 starts the drag and the second one scrolls, from 850 to 900.
    EXPECT_EQ(Seen(), "9@0 10@100 11@200 12@300");
    EXPECT_TRUE(View->VerticalScrollbar->Owner().Active());
    // The finger rests for a second, so the release isn't a throw and the rows have to stay.
    Pass(1);
    Release({200, 300});
    Frame::Run(0.02);
    EXPECT_EQ(Seen(), "9@0 10@100 11@200 12@300");
    EXPECT_FALSE(View->VerticalScrollbar->Owner().Active());

    Run("list.Owner:Get(SlidewellUI.Slidewell.Slidewell).spacing = 50 list:JumpToDataIndex(19, true)");
    Frame::Run(0.02);
    Run("list:JumpToDataIndex(19, true)");
    // In a loop the jump keeps the gap of 50 ahead of row 19 in view, and row 0 follows one step
    // of 150 later. Without the loop, below, the end holds it: 20 * 150 - 50 - 400 = 2550, which
    // is row 17 at 0.
    EXPECT_EQ(Seen(), "19@50 0@200 1@350");
    // Sent to the same end again and again, as by a bar that is held there.
    for (int i = 0; i < 3; ++i)
    {
        View->SetVerticalPosition(1);
        Frame::Run(0.02);
        EXPECT_EQ(Seen(), "0@0 1@150 2@300");
    }
    Run("list:SetLoopModel(false) list:JumpToDataIndex(19, true)");
    EXPECT_EQ(Seen(), "17@0 18@150 19@300");
}

TEST_F(SlidewellTest, IsFilledBeforeItIsShown)
{
    // The original is hidden before it is copied, so the copy has gone through no activation when
    // the script below sets it up.
    Open("", "list.Owner.Active = false");
    SceneObject *copy = SceneObject::Copy(View->Owner(), View->Transform().Parent()); // which never was active
    View = copy->Get<ScrollRect>();
    Scroller = copy->Get<Slidewell>();
    // From here on the scripts speak to the copy, while row is still the prototype found in the
    // original.
    Lua().Globals().Set("list", copy->Get<QuillEnhanceScrollView>());
    Run(R"lua(
        list:SetProtos({ row })
        list:SetFillItemCallback(function(widgets, last, index) widgets.text.Text = index end)
        list:SetParam(30)
        list:JumpToDataIndex(10, true)
        list.Owner.Active = true)lua");
    Frame::Run(0.02);
    EXPECT_EQ(Seen(), "10@0 11@100 12@200 13@300");
}

TEST_F(SlidewellTest, HasNoGapsWhateverHappens)
{
    // The sizes depend on version as well, so a list that kept old sizes would be found out. Row 4
    // is 20 + 148 = 168 long at version 0 and 20 + 159 % 150 = 29 at version 1.
    Open("", R"lua(
        version = 0
        list:SetCellInfoCallback(function(index) return 20 + (index * 37 + version * 11) % 150, 0 end)
        list:SetParam(30))lua");
    // These mirror what the script side holds. Each act below has to change both sides alike, or
    // check() compares with the wrong sizes.
    int count = 30, version = 0;
    const auto check = [&]
    {
        const std::vector<SeenRow> rows = ListDesk::Seen(*View);
        const float gap = Scroller->spacing;
        const int last = count - 1;
        ASSERT_EQ(rows.empty(), count == 0);
        if (rows.empty()) return;
        for (size_t i = 0; i < rows.size(); ++i)
        {
            const int row = std::stoi(rows[i].Text);
            ASSERT_NEAR(rows[i].End - rows[i].Start, 20 + (row * 37 + version * 11) % 150, 0.1) << row;
            if (i == 0) continue;
            const int before = std::stoi(rows[i - 1].Text);
            // Only a loop may go from the last row to row 0; anywhere else the numbers rise by
            // one.
            ASSERT_EQ(row, before == last && Scroller->loop ? 0 : before + 1);
            ASSERT_NEAR(rows[i].Start, rows[i - 1].End + gap, 0.1) << row;
        }
        // The view may begin with more than a gap only ahead of row 0 in a list that is no loop,
        // as when it is pulled beyond its start; the far end follows the same rule.
        ASSERT_TRUE(rows.front().Start <= gap + 0.1f || (rows.front().Text == "0" && !Scroller->loop));
        ASSERT_TRUE(rows.back().End >= 400 - gap - 0.1f ||
                    (rows.back().Text == std::to_string(last) && !Scroller->loop));
        size_t alive = 0;
        for (const Transform *child : View->Content->Transform().Children()) alive += child->Owner().Active();
        ASSERT_EQ(alive, Scroller->GetActiveCellViews().size());
        ASSERT_LE(alive, rows.size() + 2);
    };

    // A fixed seed and a plain remainder, not a distribution of the library, give the same steps
    // on every platform, so the step number in a failure is enough to find it again.
    std::mt19937 random(7);
    const auto upTo = [&](int aMost) { return int(random() % unsigned(aMost + 1)); };
    const auto call = [&](const std::string &aWhat) { Run("list:" + aWhat); };
    // A failed ASSERT in check() leaves only the lambda, so both loops have to ask for the failure
    // themselves.
    for (int step = 0; step < 400 && !HasFatalFailure(); ++step)
    {
        const int act = upTo(13);
        SCOPED_TRACE("step " + std::to_string(step) + ", " + std::to_string(act));
        const int row = upTo(std::max(count - 1, 0));
        PointerEvent wheel;
        wheel.Scroll = {0, float(upTo(8) - 4)};
        switch (act)
        {
        case 0: Throw({200, 200}, {0, float(upTo(380) - 190)}, 3); break;
        case 1: View->OnScroll(wheel); break;
        case 2: View->SetVerticalPosition(float(upTo(10)) / 10); break;
        case 3: call("SetScrollPosition(" + std::to_string(upTo(4000)) + ")"); break;
        case 4:
            // With no rows there is no valid target, and a jump would print a warning.
            if (count > 0) call("JumpToDataIndex(" + std::to_string(row) + ", true)");
            break;
        case 5:
            // The jump takes 0.1 seconds and one to six frames of 0.02 follow, so the next act
            // often meets it halfway.
            Run("list.tweenData.tweenType = " + std::to_string(upTo(32)) + " list.tweenData.tweenTime = 0.1");
            if (count > 0) call("JumpToDataIndex(" + std::to_string(row) + ")");
            break;
        // The version stays as it is, because adding asks for the size of the new row alone and
        // the others keep their old ones.
        case 6: call("AddItem()"), ++count; break;
        case 7: Run("version = " + std::to_string(++version) + " list:InsertItem()"), ++count; break;
        case 8:
            Run("version = " + std::to_string(++version) + " list:DeleteItem(" + (upTo(1) ? "true)" : "false)"));
            // Deleting from an empty list leaves it empty.
            count = std::max(count - 1, 0);
            break;
        case 9: Scroller->loop = !Scroller->loop; break;
        case 10: call(std::string("SetLoopModel(") + (upTo(1) ? "true)" : "false)")); break;
        case 11: Scroller->spacing = float(upTo(2) * 10); break;
        case 12: call("ReloadData(" + std::to_string(float(upTo(4)) / 4) + ")"); break;
        default:
            // Half of the time at most 6 rows, none included, since lists near or below the length
            // of the view are where ends and loops meet.
            count = upTo(1) ? upTo(6) : upTo(60);
            // Has to come before SetParam, which asks for the sizes while it runs.
            Run("version = " + std::to_string(++version));
            call("SetParam(" + std::to_string(count) + ")");
        }
        for (int frame = upTo(5); frame >= 0 && !HasFatalFailure(); --frame)
        {
            Frame::Run(0.02);
            check();
        }
    }
}
