/*
 * Tests a table view driven from Lua by comparing the rows seen on screen with a model worked out
 * in C++. The fixture builds the list from JSON, hands it and its pattern row to Lua as globals,
 * and defines the fill and height functions there. A test starts the list with SetParam, then
 * moves it, restarts it or misuses it, and looks again. Wanted reads the real scroll offset, so it
 * tells which rows belong in view there, not where the list ought to stand. The globals live in
 * the Lua state and have to be set again after a restart.
 */
#include "client/ui/lists/cells/QuillTableView.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/scene/Scene.h"
#include "tests/client/ui/lists/ListDesk.h"
#include "tests/support/Console.h"

#include <cmath>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
// Row is inactive because it is only the pattern to copy. Its LuaPart offers the label to scripts
// as widgets.text, and its height of 20 is replaced when fill sizes a copy.
constexpr const char *TABLE = R"({ "name": "Table", "rect": { "SizeDelta": [200, 200] },
    "components": [{ "type": "Engine.Image", "Color": "#00000000" }, { "type": "Engine.ScrollRect", "Content": "@Content" },
                   { "type": "Quillmark.Lobby.UI.QuillTableView" }],
    "children": [{ "name": "Content", "rect": {} },
        { "name": "Row", "active": false, "rect": { "SizeDelta": [200, 20] }, "components": [
            { "type": "Quillmark.UI.LuaPart", "luaParts": [{ "PartName": "text", "PartType": "Text", "ObjPart": "@Row/Text" }] }],
          "children": [{ "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }] }] }] })";

/// A view of 200 x 200 in the middle of the canvas, and rows that are as high as a script says.
class Table : public ListDesk
{
protected:
    // Members are initialised before this body runs, so Begin can use mList although it is
    // declared further down.
    Table() { Begin(); }
    void Begin()
    {
        Lua().Globals().Set("list", mList->Get(*Class::Named("Quillmark.Lobby.UI.QuillTableView")));
        Lua().Globals().Set("row", &mList->Transform().Find("Row")->Owner());
        // Each fill appends its number to filled, which tells a test which rows were filled and in
        // what order.
        Run(R"lua(
            filled = ""
            function height(number) return 30 + number % 7 * 10 end
            function fill(number, widgets)
                filled = filled .. " " .. number
                widgets.text.Text = number
                widgets.sceneNode:MakeRect().SizeDelta = Engine.Vector2(200, height(number))
            end)lua");
    }
    // Has to stay the same formula as height in the script. Row 38 gives 38 % 7 = 3 and so 60; the
    // heights run from 30 to 90.
    static float HeightOf(int aNumber) { return 30 + float(aNumber % 7 * 10); }
    float Start() const { return mView->Content->MakeRect().AnchoredPosition().y; }
    // Adds up the heights from row 1 and keeps the rows that reach more than 0.01 into the 200
    // units of the view, so that one which merely touches an edge is left out. Three rows at
    // offset 0 have their tops at 0, 40 and 90, which gives "1@0 2@40 3@90".
    std::string Wanted(int aTotal) const
    {
        std::string wanted;
        double place = 0;
        for (int number = 1; number <= aTotal; place += HeightOf(number++))
            if (place + HeightOf(number) > Start() + 0.01 && place < Start() + 199.99)
                wanted += (wanted.empty() ? "" : " ") + std::to_string(number) + "@" +
                          std::to_string(std::lround(place - Start()));
        return wanted;
    }
    size_t Objects() const { return mView->Content->Transform().Children().size(); }

    SceneObject *mList = AddList(TABLE, "Quillmark.Lobby.UI.QuillTableView");
    // Needs mList and therefore has to stay declared after it.
    ScrollRect *mView = mList->Get<ScrollRect>();
};

TEST_F(Table, BeginsAtItsEndAndShowsTheRowsInViewHoweverItScrolls)
{
    // It opens at the end: rows 38, 39 and 40 are 60, 70 and 80 high, 210 together, which covers
    // the view without a fourth.
    Run("list:SetParam(row, 40, 30, fill, height) assert(filled == ' 38 39 40', filled)");
    Run("list.scrollRect.OnChanged:Clear()"); // of what scripts have added
    for (const int total : {100'000, 40, 3, 0, 100})
    {
        Run("filled = '' list:SetParam(row, " + std::to_string(total) + ", 30, fill, height)");
        const auto check = [&](const std::string &aAfter)
        {
            EXPECT_EQ(Look(*mView), Wanted(total)) << aAfter << " with " << total;
            // No more than six rows can be in view at once, when 30, 40, 50 and 60 lie between two
            // cut ones; eight leaves two to spare.
            EXPECT_LE(Objects(), 8u) << aAfter << " with " << total;
        };
        check("the start");
        EXPECT_EQ(Start(), std::max(mView->Content->MakeRect().Size().y - 200, 0.0f));
        for (const float way : {-90.0f, -90.0f, 60.0f})
        {
            Throw({200, 200}, {0, way}, 3);
            for (int i = 0; i < 60; ++i)
            {
                Pass(0.02);
                check("a moment of a throw");
            }
        }
        Pass(2);
        for (const float place : {0.0f, 500.0f, 0.0f})
        {
            // Three rows are 150 high and leave nothing to scroll, while 40 rows are 2400 high and
            // have room for an offset of 500.
            if (total < 40) break;
            mView->Content->MakeRect().SetAnchoredPosition({0, place});
            Pass(0.04);
            check("a jump to " + std::to_string(place));
        }
        Run("list.Owner.Active = false list.scrollRect.VerticalPosition = 0.5 list.Owner.Active = true");
        Pass(0.04);
        check("a jump while it was hidden");
    }
}

TEST_F(Table, OutlivesAnyNumber)
{
    Run("list:SetParam(row, 5000, 30, fill, height)");
    ExpectToOutliveAnyNumber(*mView);
}

TEST_F(Table, GoesOnAfterAbsurdHeightsAndCalls)
{
    struct Case
    {
        const char *Act, *Line, *Seen;
    };
    // Heights that are no use fall back to the one given to SetParam. In the fourth case rows 1 to
    // 4 get 20 each, the text '50' counts as a number, and row 6 is 0 high: it isn't seen, and row
    // 7 shares its place at 130.
    for (const auto &[act, text, seen] :
         {Case{"list:SetParam(nil, 3, 30, fill, height)",
               "QuillTableView.SetParam on \"Table\": there is no row to copy", ""},
          Case{"list:SetParam(row, -3, 30, fill, height)", "there can't be -3 rows", ""},
          Case{"list:SetParam(row, 3, 0, fill, height)", "rows can't be 0 units high", "1@0 2@40 3@90"},
          Case{"list:SetParam(row, 7, 20, fill, function(n) return ({ -5, 0 / 0, 1 / 0, 'high', '50', 0, 30 })[n] end)",
               "row 1 has no height, but -5; rows like that: 4", "1@0 2@20 3@40 4@60 5@80 7@130"},
          Case{"list:SetParam(row, 2, 20, fill, function(n) return n.x end)", "attempt to index", "1@0 2@20"},
          Case{"list:SetParam(row, 2, 20, fill)", "row 1 has no height, but nil", "1@0 2@20"}})
    {
        const ExpectedLine line(text);
        Run(act);
        Pass(0.1);
        EXPECT_EQ(Look(*mView), seen) << act;
    }
}

TEST_F(Table, BeginsAnewFromInsideItsCallsAndAfterARestart)
{
    // The first two start anew while row 99 is filled, the second writing 99 into its widgets only
    // afterwards. The third does so from the height of row 50, which is out of view, so heights
    // have to be asked for there too.
    for (const char *call :
         {"function(n, w) fill(n, w) if n == 99 then list:SetParam(row, 3, 30, fill, height) end end, height",
          "function(n, w) if n == 99 then list:SetParam(row, 3, 30, fill, height) end fill(n, w) end, height",
          "fill, function(n) if n == 50 then list:SetParam(row, 3, 30, fill, height) end return 30 end"})
    {
        Run(std::string("list:SetParam(row, 100, 30, ") + call + ")");
        EXPECT_EQ(Look(*mView), Wanted(3)) << call;
        Pass(0.1);
        EXPECT_EQ(Look(*mView), Wanted(3)) << call;
    }
    // One that is sent elsewhere while it scrolls is there in the same frame.
    Run("list:SetParam(row, 100, 30, function(n, w) fill(n, w) if n == 1 then list.scrollRect.VerticalPosition = 0.5 "
        "end end, height) list.scrollRect.VerticalPosition = 1");
    Pass(0.02);
    EXPECT_EQ(Look(*mView), Wanted(100));
    // 100 rows are 5970 high, so half way is at (5970 - 200) / 2 = 2885; a small offset would mean
    // that the jump was lost.
    EXPECT_GT(Start(), 1000);
    Run("other = Engine.SceneObject.Copy(row, row.Transform.Parent) list:SetParam(other, 3, 30, fill, height)");
    Pass(0.1);
    // With another row as the pattern, the copies of the former one have to be gone.
    EXPECT_EQ(Objects(), 3u);

    Run("list:SetParam(row, 100, 30, fill, height)");
    // The list still holds functions of the state that ends here, and the drag makes it scroll
    // without them.
    LuaGlobalState::Instance().Destroy();
    Drag({200, 200}, {0, -90});
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    Begin();
    Run("list:SetParam(row, 100, 30, fill, height)");
    EXPECT_EQ(Look(*mView), Wanted(100));
    // The Ref turns false once the list is destroyed, which its own fill does here.
    const Ref<SceneObject> list = mList;
    Run("list:SetParam(row, 100, 30, function() Engine.Object.DestroyNow(list.Owner) end, height)");
    Pass(0.1);
    EXPECT_FALSE(list);
}
}
