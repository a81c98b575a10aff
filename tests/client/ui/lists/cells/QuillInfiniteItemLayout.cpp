/*
 * Drives a scrolling list that makes objects only for the items around its view, and checks what
 * it shows against plain arithmetic. GridList opens such a list and defines the script functions:
 * fill writes each item's number as its text and notes the call, told returns the notes and
 * forgets them. Wanted reckons which numbers must be in view and where, and Found reads them from
 * the scene. Open has to come first, since the members are null until then. The last two tests
 * turn to item nodes, which show one of their templates at a time.
 */
#include "client/ui/lists/cells/QuillInfiniteItemLayout.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/tween/ValueTweens.h"
#include "client/ui/widgets/ProgressBar.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Label.h"
#include "tests/client/ui/lists/ListDesk.h"
#include "tests/support/Console.h"

#include <cmath>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::QuillInfiniteItemLayout;
using Quillmark::UI::UITweener;

namespace
{
/// A view of 200 x 200 in the middle of the canvas, and a row whose text a script writes.
constexpr const char *GRID = R"({ "name": "List", "rect": { "SizeDelta": [200, 200] },
    "components": [{ "type": "Engine.Image", "Color": "#00000000" }, { "type": "Engine.ScrollRect", "Content": "@Content" },
                   { "type": "Quillmark.UI.QuillInfiniteItemLayout" }],
    "children": [{ "name": "Content", "rect": {} },
        { "name": "Row", "active": false, "rect": {}, "components": [
            { "type": "Engine.CanvasGroup" }, TWEEN
            { "type": "Quillmark.UI.LuaPart", "luaParts": [
                { "PartName": "text", "PartType": "Text", "ObjPart": "@Row/Text" },
                { "PartName": "press", "PartType": "Button", "ObjPart": "@Row/Text" }] }],
          "children": [{ "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }, { "type": "Engine.Button" }] }] }] })";

class GridList : public ListDesk
{
protected:
    // aTween takes the place of the word TWEEN in the JSON, so it is either empty or a whole
    // component with a comma behind it.
    void Open(const std::string &aTween = "")
    {
        std::string json = GRID;
        json.replace(json.find("TWEEN"), 5, aTween);
        mList = AddList(json, "Quillmark.UI.QuillInfiniteItemLayout")->Get<QuillInfiniteItemLayout>();
        Lua().Globals().Set("row", &mList->Transform().Find("Row")->Owner());
        // tblParts holds just the items to fill, by their number as text, while startIndex and
        // endIndex span the whole range: "2-6: 6" means that of these five only 6 had to be
        // filled. As numbers the keys sort with 9 before 10.
        Run(R"lua(
            calls = {}
            function fill(param)
                local keys = {}
                for key, widgets in pairs(param.tblParts) do
                    widgets.text.Text = key
                    keys[#keys + 1] = tonumber(key)
                end
                table.sort(keys)
                calls[#calls + 1] = param.startIndex .. "-" .. param.endIndex .. ": " .. table.concat(keys, " ")
            end
            function told()
                local all = table.concat(calls, " | ")
                calls = {}
                return all
            end)lua");
        mView = mList->Owner().Get<ScrollRect>();
    }
    static std::string Told() { return Lua().Run("return told()", "test").at(0).ToText(); }

    bool IsVertical() const { return mList->GetDirection() == 1; }
    /// Where the view begins.
    float Start() const
    {
        // Content that moves up or to the left shows what lies further on, so y counts as it is
        // and x with its sign turned.
        const Vector2 position = mView->Content->MakeRect().AnchoredPosition();
        return IsVertical() ? position.y : -position.x;
    }

    using Place = std::tuple<int, int, int>;
    /// The numbers of the items in view, with their places in it along the list and across it, as they must be.
    std::vector<Place> Wanted(int aTotal) const
    {
        std::vector<Place> places;
        const Vector2 cell{mList->cellSizeWidth, mList->cellSizeHeight},
            step = cell + Vector2{mList->spacingWidth, mList->spacingHeight};
        const int way = IsVertical() ? 1 : 0;
        const float edge = 100 - mView->Content->MakeRect().Size()[1 - way] / 2; // it lies in the middle
        for (int i = 0; i < aTotal; ++i)
        {
            const float along = float(i / mList->nRawOrColumnNum) * step[way] - Start(),
                        across = edge + float(i % mList->nRawOrColumnNum) * step[1 - way];
            // The margins are those of Seen. If they differed, an item at the very edge could be
            // wanted but not found.
            if (along + cell[way] > 0.01f && along < 199.99f)
                places.emplace_back(i + 1, std::lround(along), std::lround(across));
        }
        return places;
    }
    std::vector<Place> Found() const
    {
        std::vector<Place> places;
        // Seen gives edges along one axis, so it is asked twice and the halves are joined by their
        // text. An item shown twice gives two entries, which can't equal Wanted, where each number
        // comes once.
        const auto across = Seen(*mView, !IsVertical());
        for (const SeenRow &row : Seen(*mView, IsVertical()))
        {
            const auto same = std::ranges::find(across, row.Text, &SeenRow::Text);
            if (same != across.end())
                places.emplace_back(std::stoi(row.Text), std::lround(row.Start), std::lround(same->Start));
        }
        std::ranges::sort(places);
        return places;
    }

    QuillInfiniteItemLayout *mList = nullptr;
    ScrollRect *mView = nullptr;
};

TEST_F(GridList, HandsScriptsOnlyWhatNeedsFilling)
{
    Open();
    // In a view of 200, lines start at 0, 60, 120 and 180, and a fifth item is ready behind them.
    // The content is 100 * 60 - 10 = 5990 long, as no gap follows the last item.
    Run("list:SetParam(row, fill, 100)");
    EXPECT_EQ(Told(), "1-5: 1 2 3 4 5");
    EXPECT_EQ(mView->Content->MakeRect().Size(), Vector2(50, 5990));
    Run("list.scrollRect.Content:MakeRect().AnchoredPosition = Engine.Vector2(0, 60)");
    Pass(0.1);
    EXPECT_EQ(Told(), "2-6: 6");
    EXPECT_EQ(Look(*mView), "2@0 3@60 4@120 5@180");
    // Items 4 to 7 are in view; two before and one behind make 2 to 8, of which 2 to 6 are filled
    // already.
    Run("list.leftAffluence = 2 list:JumpToIndex(4)");
    EXPECT_EQ(Told(), "2-8: 7 8");
    Run("list:JumpToIndex(100) assert(list:getCurrentRowOrColumnIndex() == 96)");
    EXPECT_EQ(Told(), "95-100: 95 96 97 98 99 100");
    EXPECT_EQ(Look(*mView), "97@-30 98@30 99@90 100@150");
    Run("list:Refresh()");
    EXPECT_EQ(Told(), "95-100: 95 96 97 98 99 100");

    Run("list.leftAffluence = 0 list.nRawOrColumnNum = 3 list:SetTotalNum(7)");
    EXPECT_EQ(mView->Content->MakeRect().Size(), Vector2(170, 170));
    Pass(0.5);
    EXPECT_EQ(Found(), Wanted(7));
}

struct Shape
{
    const char *Settings;
    int Total;
};

class GridShapes : public GridList, public testing::WithParamInterface<Shape>
{
};

TEST_P(GridShapes, ShowEachItemInViewOnceAtItsPlace)
{
    Open();
    Run(std::string(GetParam().Settings) + " list:SetParam(row, fill, " + std::to_string(GetParam().Total) + ")");
    int total = GetParam().Total;
    const Vector2 onwards = IsVertical() ? Vector2(0, 1) : Vector2(-1, 0);
    const auto check = [&](const std::string &aAfter)
    {
        EXPECT_EQ(Found(), Wanted(total)) << aAfter;
        // The objects must stay few: with steps of 60, 200 / 60 is rounded up to 4, and one more
        // makes 5 lines of items at most.
        const float lines = 200 / (IsVertical() ? mList->cellSizeHeight + mList->spacingHeight
                                                : mList->cellSizeWidth + mList->spacingWidth);
        EXPECT_LE(mList->items.size(), size_t(std::ceil(lines) + 1) * size_t(mList->nRawOrColumnNum)) << aAfter;
    };
    check("the start");
    Drag({200, 200}, onwards * 75.0f);
    check("a drag");
    for (int i = 0; i < 3; ++i) Throw({200, 200}, onwards * 90.0f, 3);
    for (int i = 0; i < 100; ++i)
    {
        Pass(0.02);
        check("a moment of a throw");
    }
    // To the end, back to the start, to the middle and one item further. The item must be in view
    // at once, before time passes.
    for (int index : {total, 1, total / 2, total / 2 + 1})
    {
        Run("list:JumpToIndex(" + std::to_string(index) + ")");
        const auto seen = Found();
        EXPECT_NE(std::ranges::find(seen, index, [](const Place &aPlace) { return std::get<0>(aPlace); }), seen.end())
            << "the jump to " << index;
        check("the jump to " + std::to_string(index));
        Pass(0.5);
        check("the rest after it");
    }
    Run("list.Owner.Active = false list.scrollRect.NormalizedPosition = Engine.Vector2(0.5, 0.5) list.Owner.Active = "
        "true");
    Pass(0.04);
    check("a jump while it was hidden");
    Throw({200, 200}, onwards * -90.0f, 3);
    // The total shrinks within this argument, so the check below expects the new number. A total
    // of 2 becomes 0, and then nothing may be shown.
    Run("list:SetTotalNum(" + std::to_string(total /= 3) + ")");
    Pass(1);
    check("fewer items");
    EXPECT_GT(Start(), -1e-3f); // no longer pulled beyond it
}

// Items 200 wide without a gap fill the view one at a time, so their neighbours just touch its
// edge. With 100'000 items the bound on objects stays as small as with few, and two items don't
// even fill the view.
INSTANTIATE_TEST_SUITE_P(
    All, GridShapes,
    testing::Values(Shape{"", 100}, Shape{"list.nRawOrColumnNum = 3", 100},
                    Shape{"list.orientation = Quillmark.UI.Orientation.Horizontal", 50},
                    Shape{"list.orientation = 0 list.nRawOrColumnNum = 2 list.cellSizeWidth = 130", 31},
                    Shape{"list.orientation = 0 list.cellSizeWidth = 200 list.spacingWidth = 0", 9},
                    Shape{"list.flexible = true list.scrollRect.Content:MakeRect().SizeDelta = Engine.Vector2(190, 0)",
                          200},
                    Shape{"list.cellSizeHeight = 33", 100'000}, Shape{"", 2}));

TEST_F(GridList, ShowsTheSameItemsOnAPhoneThatIsTurned)
{
    Open();
    const auto turn = [](int aWidth)
    {
        Run("list.scrollRect.Content:MakeRect().SizeDelta = Engine.Vector2(" + std::to_string(aWidth) +
            ", 0) list:SetTotalNum(100)");
        Pass(0.5);
    };
    Run("list.flexible = true list:SetParam(row, fill, 100)");
    turn(190);
    // A width of 190 has room for three columns (170), 130 for two (110) and 70 for one. Item 61
    // has 60 before it, which 3, 2 and 1 all divide, so it can start a line at each width.
    Run("list:JumpToIndex(61)");
    for (const int width : {130, 190, 70, 190})
    {
        turn(width);
        EXPECT_EQ(std::get<0>(Found().front()), 61) << width;
        EXPECT_EQ(Found(), Wanted(100)) << width;
    }
    Run("list:JumpToIndex(100)");
    turn(130);
    EXPECT_EQ(std::get<0>(Found().back()), 100);
}

TEST_F(GridList, DoesWhatScriptsAskForFromInsideTheirCalls)
{
    Open();
    struct Case
    {
        const char *Act, *Seen;
    };
    // Each act runs in the middle of a fill, when the loop is at item 2. It may take away widgets
    // that the loop still asks for, hence the check for them. The first SetParam and the jump undo
    // what the last case left, and "done" keeps the act from running again in the fills it causes.
    for (const auto &[act, seen] :
         {Case{"list:JumpToIndex(51)", "51@0 52@60 53@120 54@180"}, Case{"list:SetTotalNum(2)", "1@0 2@60"},
          Case{"list:Refresh()", "1@0 2@60 3@120 4@180"}, Case{"list:SetParam(other, fill, 3)", "1@0 2@60 3@120"},
          Case{"list:SetTotalNum(0)", ""}, Case{"list.items[2] = nil", "1@0 2@60 3@120 4@180"}})
    {
        // In the middle of its loop, which goes on with what it has.
        Run("other = other or Engine.SceneObject.Copy(row, row.Transform.Parent) list:SetParam(row, fill, 1) "
            "list:JumpToIndex(1) local done "
            "list:SetParam(row, function(param) for i = param.startIndex, param.endIndex do "
            "local widgets = param.tblParts[tostring(i)] if i == 2 and not done then done = true " +
            std::string(act) + " end if widgets then widgets.text.Text = tostring(i) end end end, 100)");
        EXPECT_EQ(Look(*mView), seen) << act;
        Pass(0.1);
        EXPECT_EQ(Look(*mView), seen) << act;
    }
    // Sent back to where it was, again and again.
    Run("list:SetParam(row, function(param) fill(param) if param.startIndex == 1 then "
        "list.scrollRect.VerticalPosition = 0.5 end end, 100)");
    // A position of 0.5 is (5990 - 200) / 2 = 2895, far beyond 1000. Each jump to item 1 makes the
    // fill send the list away again.
    for (int i = 0; i < 2; ++i)
    {
        Pass(0.02);
        EXPECT_EQ(Found(), Wanted(100));
        EXPECT_GT(Start(), 1000);
        Run("list:JumpToIndex(1)");
    }
    {
        // Each fill asks for five more, which would never end by itself; the list has to say so
        // and stop before 400 calls.
        const ExpectedLine line("is changed again and again by what fills its rows");
        Run("filled = 0 list:SetParam(row, function() filled = filled + 1 for _ = 1, 5 do list:Refresh() end end, 5) "
            "assert(filled < 400, filled)");
    }
    // This has to stay last: it destroys the list from inside its own call, and mList and mView
    // must not be used afterwards.
    Run("list:SetParam(row, function() Engine.Object.DestroyNow(list.Owner) end, 100)");
    Pass(0.1);
}

TEST_F(GridList, GoesOnAfterAbsurdValues)
{
    Open();
    struct Case
    {
        const char *Act, *Line;
    };
    for (const auto &[act, text] :
         {Case{"list:SetParam(nil, fill, 3)", "QuillInfiniteItemLayout.SetParam on \"List\": there is no item to copy"},
          Case{"list:SetTotalNum(-5)", "QuillInfiniteItemLayout.SetTotalNum on \"List\": there can't be -5 items"},
          Case{"list.cellSizeHeight = -10 list:SetTotalNum(50)", "its items have no proper size, so none is shown"},
          Case{"list.cellSizeWidth = 0 / 0 list:SetTotalNum(50)", "its items have no proper size, so none is shown"},
          Case{"list:JumpToIndex(0)", "Lua indx start 1 参数索引 = 0"},
          Case{"list:JumpToIndex(51)", "Lua indx 超出最大数量 = 50"}})
    {
        // Proper sizes come back first, since some cases leave a negative one or NaN behind. With
        // 50 items, 51 is the first index beyond the end.
        Run("list.cellSizeHeight = 50 list.cellSizeWidth = 50 list:SetParam(row, fill, 50)");
        const ExpectedLine line(text);
        Run(act);
        Pass(0.1);
    }
    Run("list.cellSizeHeight = 50 list:SetParam(row, fill, 50) list.nRawOrColumnNum = 2147483647");
    Drag({200, 200}, {0, 120});
    Run("list.nRawOrColumnNum = 0 list.rightAffluence = -3 list.leftAffluence = -2000000000 "
        "list:SetTotalNum(50) "
        "list.leftAffluence = 0 list.rightAffluence = 1 list:SetTotalNum(50) list:SetParam(row, nil, '7')");
    // The text '7' counts as 7 items, 7 * 60 - 10 = 410, and 0 items to a line as 1, which gives
    // the width of 50.
    EXPECT_EQ(mView->Content->MakeRect().Size(), Vector2(50, 410));

    // Scripts end; the list still scrolls, and serves the next ones.
    Run("list.nRawOrColumnNum = 1 list:SetParam(row, fill, 50)");
    LuaGlobalState::Instance().Destroy();
    Drag({200, 200}, {0, 120});
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    // The new scripts know none of the old globals: the list is set again, the row is looked up by
    // its path, and the call brings its own function to fill rows.
    Lua().Globals().Set("list", mList);
    Run("list:SetParam(Engine.SceneObject.Find('Canvas/List').Transform:Find('Row').Owner, function(param) "
        "for key, widgets in pairs(param.tblParts) do widgets.text.Text = key end end, 50)");
    EXPECT_EQ(Found(), Wanted(50));
}

TEST_F(GridList, OutlivesAnyNumber)
{
    Open();
    // 5000 items are more than the 4000 objects at which the check fails, so a list that made them
    // all would not pass.
    Run("list:SetParam(row, fill, 5000)");
    ExpectToOutliveAnyNumber(*mView);
}

TEST_F(GridList, LetsItemsAppearOneAfterTheOther)
{
    Open(R"({ "type": "Quillmark.UI.TweenPosition" },)");
    // Item n sets out at (n - 1) * 0.2 and arrives 0.1 later. The looks fall in between: at 0.15
    // the first is there and the second has not begun, at 0.55 there are three.
    Run("list.isAnimation = true list.animationType = Quillmark.UI.AnimationType.Postion "
        "list.delayTime = 0 list.elementIntervalTime = 0.2 list.duration = 0.1 list:SetParam(row, fill, 100)");
    Frame::Run(0.01);
    ASSERT_EQ(Seen(*mView).size(), 1u);
    EXPECT_GT(Seen(*mView)[0].Start, 50); // on its way, from below
    Pass(0.14);
    EXPECT_EQ(Look(*mView), "1@0");
    DestroyNow(mList->items[1]->Owner().Get<UITweener>());
    Pass(0.4);
    EXPECT_EQ(Look(*mView), "1@0 2@60 3@120");
    Run("list.scrollRect.Content:MakeRect().AnchoredPosition = Engine.Vector2(0, 60)"); // in the middle of it
    Pass(2);
    EXPECT_EQ(Look(*mView), "2@0 3@60 4@120 5@180");

    Run("list:JumpToIndex(1) list.isReverseDirection = true list.mode = Quillmark.UI.Mode.Multi list.nRawOrColumnNum = "
        "2 "
        "list:SetTotalNum(6)");
    // In reverse and with two to a line, the last line comes first, both items together. Content
    // 110 wide begins at 45, hence 45 and 105 across.
    Pass(0.14);
    EXPECT_EQ(Found(), (std::vector<Place>{{2, 0, 105}, {5, 120, 45}, {6, 120, 105}})); // that without its movement too
    Run("list:StopAllAnimation()");
    EXPECT_EQ(Found(), Wanted(6));
    Run("list:PlayEnterAnimation() list.Owner.Active = false list.Owner.Active = true");
    EXPECT_EQ(Found(), Wanted(6));
    Run("list.Owner.Active = false list:SetTotalNum(6) list.Owner.Active = true"); // begun while nobody sees it
    EXPECT_LT(Found().size(), 6u);
    Pass(1);
    EXPECT_EQ(Found(), Wanted(6));
}

TEST_F(GridList, LetsItemsThatComeLateAppearBehindThoseThatWait)
{
    Open(R"({ "type": "Quillmark.UI.TweenScale" },)");
    struct
    {
        const char *Settings, *Seen[4];
    } cases[] = {
        {"list.isReverseDirection = false", {"1@0", "1@0 2@60", "1@0 2@60 3@120", "1@0 2@60 3@120 4@180"}},
        {"list.isReverseDirection = true", {"2@60", "2@60 4@180", "2@60 3@120 4@180", "1@0 2@60 3@120 4@180"}},
    };
    for (const auto &[settings, seen] : cases)
    {
        // At a height of 60 only item 1 is in view, with item 2 ready behind it; at 200, items 3
        // and 4 join them. In reverse, item 2 has set out by then, so the order is 2, 4, 3, 1.
        mView->Rect().SetSizeDelta({200, 60}); // until a layout group gives it its height
        Run("list.isAnimation = true list.delayTime = 0 list.elementIntervalTime = 0.2 list.duration = 0.1 " +
            std::string(settings) + " list.rightAffluence = 1 list:SetParam(row, fill, 4)");
        Frame::Run(0.01);
        mView->Rect().SetSizeDelta({200, 200});
        for (const char *now : seen)
        {
            Pass(0.14);
            EXPECT_EQ(Look(*mView), now) << settings;
            Pass(0.06);
        }
    }
}

TEST_F(GridList, ShowsWhatComesIntoViewWhileAnItemIsPressed)
{
    Open(R"({ "type": "Quillmark.UI.TweenScale", "duration": 0.5, "ignoreTimeScale": true },)");
    Run("list.isAnimation = true list.elementIntervalTime = 0.01 list.delayTime = 0 list:SetParam(row, fill, 100)");
    Pass(2);
    // The press plays the same tween that lets items appear, and a move by 360 changes the whole
    // view. After 0.02 a press that takes 0.5 has not ended, and it must not keep the new items
    // from showing.
    Run("local press = list.items[2].Owner:Get(Quillmark.UI.TweenScale) press:ResetToBeginning() press:Play(true) "
        "list.scrollRect.Content:MakeRect().AnchoredPosition = Engine.Vector2(0, 360)");
    Pass(0.02);
    EXPECT_EQ(Look(*mView), "7@0 8@60 9@120 10@180");
}

TEST_F(GridList, ShowsItemsWithoutMovementAtOnce)
{
    Open();
    Run("list.isAnimation = true list:SetParam(row, fill, 100)");
    EXPECT_EQ(Look(*mView), "1@0 2@60 3@120 4@180");
}

TEST_F(GridList, LetsTheSameEntriesAppearAgain)
{
    Open(R"({ "type": "Quillmark.UI.TweenScale" },)");
    Run("list:SetParam(row, fill, 100)");
    auto *bar = mList->items[1]->Owner().Add<ProgressBar>();
    bar->SetProgress(0);
    bar->PlayProgressAnimation(0, 1, 10, true, {}, {}, false);
    // The argument asks for the entrance, so this item waits inactive for its turn. Its bar would
    // stand at 1 if the animation had been brought to its end.
    Run("list:Refresh(true)");
    EXPECT_FALSE(bar->Owner().Active());
    EXPECT_EQ(bar->Progress(), 0) << "what it has begun goes on";
}

TEST_F(GridList, KeepsItemsOfEachTemplateForItsReturn)
{
    Open();
    // Items of one template are put away, inactive, while another is in use, and the very same
    // object comes back with its template.
    Run("other = Engine.SceneObject.Copy(row, row.Transform.Parent) list:SetParam(row, fill, 3) "
        "first = list.items[1] list:SetParam(other, fill, 3) assert(list.items[1] ~= first and not "
        "first.Owner.IsActiveInScene) "
        "list:SetParam(row, fill, 3) assert(list.items[1] == first)");
    EXPECT_EQ(Look(*mView), "1@0 2@60 3@120");
}

TEST_F(ListDesk, ItemNodesShowOneOfTheirTemplates)
{
    AddList(
        R"({ "name": "Node", "rect": {}, "components": [{ "type": "Quillmark.UI.ItemNode", "mItemTemplates": ["@A", "@B"] },
                 { "type": "Quillmark.UI.QuillSnakeScrollView" }],
        "children": [{ "name": "A", "active": false, "rect": {}, "components": [{ "type": "Quillmark.UI.LuaPart" }] },
                     { "name": "B", "rect": { "AnchoredPosition": [7, 7] }, "components": [{ "type": "Quillmark.UI.LuaPart" }] }] })",
        "Quillmark.UI.ItemNode");
    const ExpectedLine line("ItemNode.CreateItemByIndex on \"Node\": there is no template 2");
    // Templates count from 0. Asking twice gives the same item, asking for another hides the
    // first, an index out of range returns nil and leaves the shown one alone, and a destroyed
    // item is made anew.
    Run(R"lua(
        local a = list:CreateItemByIndex(0)
        assert(a.sceneNode.Active and list:CreateItemByIndex(0) == a)
        local b = list:CreateItemByIndex(1)
        assert(b.sceneNode.Active and not a.sceneNode.Active and list.mCache[1] == b.sceneNode)
        assert(list:CreateItemByIndex(2) == nil and b.sceneNode.Active)
        Engine.Object.DestroyNow(a.sceneNode)
        assert(list:CreateItemByIndex(0).sceneNode.Active and not b.sceneNode.Active)

        local snake = list.Owner:Get(Quillmark.UI.QuillSnakeScrollView)
        assert(snake.cellNum == 1 and snake.scrollLength == 500 and #snake.alphaCurve.Keys == 0)
        snake.lua_adapter = { x = 1 }
        assert(snake.lua_adapter.x == 1))lua");
}

TEST_F(ListDesk, ItemNodesGoOnForTheSameEntry)
{
    SceneObject *row = AddList(
        R"({ "name": "Node", "rect": {}, "components": [{ "type": "Quillmark.UI.ItemNode", "mItemTemplates": ["@A"] },
                 { "type": "Quillmark.UI.LuaPart", "luaParts": [{ "PartName": "node", "PartType": "ItemNode", "ObjPart": "@" }] }],
        "children": [{ "name": "A", "rect": {}, "components": [{ "type": "ProgressBar" }, { "type": "Quillmark.UI.LuaPart",
                 "luaParts": [{ "PartName": "bar", "PartType": "ProgressBar", "ObjPart": "@A" }] }] }] })",
        "Quillmark.UI.ItemNode");
    auto *part = row->Get<Quillmark::UI::LuaPart>();
    part->ShowEntry(7);
    part->ClearItems();
    Run("bar = list:CreateItemByIndex(0).bar bar.Progress = 0 bar:PlayProgressAnimation(0, 1, 10)");
    // Entry 7 is shown already, so its bar goes on from 0; 8 is another entry, so the bar is at
    // its goal at once. The order matters, as 8 ends the animation that 7 must leave running.
    for (const int entry : {7, 8})
    {
        part->ShowEntry(entry);
        part->ClearItems();
        EXPECT_EQ(Lua().Globals().Get<ProgressBar *>("bar")->Progress(), entry == 7 ? 0 : 1);
    }
}
}
