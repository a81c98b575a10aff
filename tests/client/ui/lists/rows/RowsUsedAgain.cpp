/*
 * Runs the same tests over several scrolling lists that show a hundred entries with a few rows,
 * and checks that what belongs to one entry does not pass to the next one its row gets. The
 * fixture builds a list from the texts of its Family and defines a Lua function that fills a row.
 * Begin then turns the Family's script into the globals open, move, refill and entryOf, through
 * which the tests drive every list alike. They read the outcome from the globals stored, shown and
 * pressed, or from Look. The hooks whenFilled and whenWritten let a test act in the middle of a
 * fill or of an edit's end.
 */
#include "tests/client/ui/lists/ListDesk.h"

#include "client/ui/binding/LuaPart.h"
#include "client/ui/tween/UITweener.h"
#include "client/ui/widgets/ProgressBar.h"
#include "engine/ui/InputField.h"

#include <map>
#include <regex>
#include <set>

using namespace Engine;

namespace
{
/// A list of a hundred entries, whose rows are 60 high and have a field on their left half and a button on the right.
struct Family
{
    // Full name of the list's component. The constructor also chooses by its ending what the list
    // needs beside it.
    const char *Class;
    /// Beside its image.
    const char *Components;
    /// ROW(its path) is what all rows are, but for their names and places.
    const char *Children;
    /// Gives what begins the list, moves its view, and fills anew what is in view; and the entry of a row, if the list
    /// tells that.
    const char *Script;

    // What follows the last dot. Without a dot rfind gives npos, and npos + 1 is 0, so the whole
    // name stays.
    std::string Name() const { return std::string(Class).substr(std::string_view(Class).rfind('.') + 1); }
    friend void PrintTo(const Family &aFamily, std::ostream *aStream) { *aStream << aFamily.Name(); }
};

// The constructor puts the row's own path in for PATH. The button and the bar share one object
// with a tween of half a second that starts by itself, by which a test can tell whether a row
// began afresh.
constexpr const char *ROW =
    R"("components": [{ "type": "Engine.Image" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [
           { "PartName": "field", "ObjPart": "@PATH/Field", "PartType": "InputField" },
           { "PartName": "press", "ObjPart": "@PATH/Press", "PartType": "QuillButton" },
           { "PartName": "bar", "ObjPart": "@PATH/Press", "PartType": "ProgressBar" }] }],
       "children": [
           { "name": "Field", "rect": { "AnchorMin": [0, 0], "AnchorMax": [0.5, 1], "SizeDelta": [0, 0] },
             "components": [{ "type": "Engine.Image" }, { "type": "Engine.InputField" }] },
           { "name": "Press", "rect": { "AnchorMin": [0.5, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
             "components": [{ "type": "Engine.Image" }, { "type": "QuillButton" }, { "type": "ProgressBar" },
                 { "type": "TweenValue", "autoPlay": true, "duration": 0.5, "ignoreTimeScale": true }] }])";

// Head serves only the list with sub items, as the template of its groups; the others take just
// Row.
constexpr const char *CONTENT =
    R"({ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] }, "children": [
           { "name": "Row", "rect": { "SizeDelta": [400, 60] }, ROW(Content/Row) },
           { "name": "Head", "rect": { "SizeDelta": [400, 60] } }] })";
// Here the row lies one level deeper, in a group, so its path is Content/Group/Row.
constexpr const char *GROUPS =
    R"({ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 400] },
         "components": [{ "type": "Engine.VerticalGroup" }], "children": [
           { "name": "Group", "rect": { "SizeDelta": [400, 60] }, "components": [{ "type": "Engine.VerticalGroup" }],
             "children": [{ "name": "Row", "rect": { "SizeDelta": [400, 60] }, ROW(Content/Group/Row) }] }] })";
// The row is a hidden template next to the content, not in it. The constructor compares with this
// very pointer, so a family has to name this constant and not repeat its text.
constexpr const char *BESIDE =
    R"({ "name": "Content", "rect": {} }, { "name": "Row", "active": false, "rect": { "SizeDelta": [400, 60] }, ROW(Row) })";

// Move takes a distance from the top, which some scripts turn into something else: for 600,
// JumpToIndex gets 600 // 60 + 1 = 11, the bidirectional list 1 - 600 / 5600, as 100 rows of 60
// less a view of 400 leave 5600, and SetShowIndex 5 + 10 = 15. The pile and the slider refill with
// a fixed 15, so their refill keeps the place only after move(600). FindSubItemIndex packs two
// numbers: 30004 is group 3, row 4, and so entry 34. As numbering differs, tests compare the looks
// of one list, not fixed entries.
const Family FAMILIES[] = {
    {"Quillmark.Framework.UI_v2.ScrollViewAuto",
     R"("Content": "@Content", "Viewport": "@", "mGroupItemCount": 1, "mSpacingHorizontal": 0, "mSpacingVertical": 0)",
     CONTENT, R"lua(
        return function()
                   list:SetUpdateFunction(function(index, row) return index < 100 and write(row, index) end, true)
               end,
               function(place) list:SetContentPosition(place) end,
               function() list:UpdateItem(true) end,
               function(row) return list:FindIndex(row) end)lua"},
    {"Quillmark.Framework.UI_v2.ScrollViewAutoWithRectItem",
     R"("Content": "@Content", "Viewport": "@", "mSpacingHorizontal": 0, "mSpacingVertical": 0)", CONTENT, R"lua(
        return function()
                   list:SetItemCount(100)
                   list:SetUpdateFunction(function(index, row) write(row, index) end, function() return 0 end)
               end,
               function(place) list:SetContentPosition(place) end,
               function() list:UpdateItem() end,
               function(row) return list:FindIndex(row) end)lua"},
    {"Quillmark.Framework.UI_v2.ScrollViewAutoWithSeparator",
     R"("Content": "@Content", "Viewport": "@", "mGroupItemCount": 1, "mSpacingHorizontal": 0, "mSpacingVertical": 0)",
     CONTENT, R"lua(
        return function()
                   list:SetUpdateFunction(function(_, index, row) write(row, index) end, false)
                   list:CreateSeparator(100)
                   list:UpdateItem()
               end,
               function(place) list:SetContentPosition(place) end,
               function() list:UpdateItem() end)lua"},
    {"Quillmark.Framework.UI_v2.ScrollViewAutoWithSubItem",
     R"("Content": "@Content", "Viewport": "@", "ItemTemplete": "@Content/Head", "SubItemTemplete": "@Content/Row")",
     CONTENT, R"lua(
        return function()
                   list:SetUpdateFunction(function() end, function() return 10 end,
                                          function(index, below, row) write(row, index * 10 + below) end)
                   list:SetItemCount(10)
               end,
               function(place) list:SetContentPosition(place) end,
               function() list:UpdateItem(true) end,
               function(row)
                   local number = list:FindSubItemIndex(row)
                   return number // 10000 * 10 + number % 10000
               end)lua"},
    {"Quillmark.Framework.UI.LayoutScrollRect", R"("Content": "@Content", "IsHorizontal": false)", GROUPS, R"lua(
        return function()
                   list:Refit({ list:CreateGroupInfo(0, 100, false, function(item) write(item.Trans.Owner, item.Id) end) })
                   list:Refresh(false, false, nil, nil, 0, 0, true)
               end,
               function(place) list:ScrollTarget(place, 0) end,
               function() list:UpdateGroupItemList(0) end)lua"},
    {"Quillmark.Framework.UI.LayoutBidirectionScrollRect", R"("Content": "@Content", "IsHorizontal": false)", GROUPS,
     R"lua(
        return function()
                   list:Refit({ list:CreateGroupInfo(0, 100, false, function(item) write(item.Trans.Owner, item.Id) end) })
                   list:Refresh(false, false, nil, nil, 0, 0, true)
               end,
               function(place) list.VerticalPosition = 1 - place / 5600 end,
               function() list:Refresh(false, false, nil, nil, 0, 10, true) end)lua"},
    {"Quillmark.UI.QuillInfiniteItemLayout", R"("cellSizeWidth": 400, "cellSizeHeight": 60, "spacingHeight": 0)",
     BESIDE, R"lua(
        return function()
                   list:SetParam(row, function(param)
                       for number, widgets in pairs(param.tblParts) do write(widgets.sceneNode, tonumber(number)) end
                   end, 100, false)
               end,
               function(place) list:JumpToIndex(place // 60 + 1) end,
               function() list:Refresh(false) end)lua"},
    {"Quillmark.Lobby.UI.QuillTableView", R"("minHeight": 60)", BESIDE, R"lua(
        return function()
                   list:SetParam(row, 100, 60, function(number, widgets) write(widgets.sceneNode, number) end,
                                 function() return 60 end)
               end,
               function(place) list.scrollRect.Content:MakeRect().AnchoredPosition = Engine.Vector2(0, place) end,
               function() end)lua"},
    {"Framework.UI.Component.V2.QuillEnhanceScrollView", R"("CellViewSize": 60)", BESIDE, R"lua(
        list:SetProtos({ row })
        list:SetFillItemCallback(function(widgets, _, index) write(widgets.sceneNode, index) end)
        return function() list:SetParam(100) end,
               function(place) list:SetScrollPosition(place) end,
               function() list:RefreshActiveCellViews() end)lua"},
    {"Quillmark.Framework.UI_v2.ScrollViewPile",
     R"("mViewport": "@", "mButton": "@", "mItem": "@Row", "mHorizontal": false, "ItemAttachRate": 0.5, "AutoScrollSpeed": 500,
        "GroupInfoList": [{ "Scale": 1, "ItemNum": 2 }, { "Scale": 1, "ItemNum": 1 }, { "Scale": 1, "ItemNum": 2 }])",
     R"({ "name": "Row", "rect": { "SizeDelta": [400, 60] }, ROW(Row) })", R"lua(
        list:SetUpdateFunc(function(index, row) write(row, index) end)
        return function() list:UpdateItemInfo(100, 5) end,
               function(place) list:SetShowIndex(5 + place // 60) end,
               function() list:UpdateItemInfo(100, 15) end,
               function(row) return list:FindIndex(row) end)lua"},
    {"Quillmark.Framework.UI.SliderList",
     R"("NormalRectTrans": "@Above", "SelectRectTrans": "@Chosen", "FrontItemArr": ["@Above"], "BackItemArr": ["@Below"])",
     R"({ "name": "Above", "rect": { "SizeDelta": [400, 60], "AnchoredPosition": [0, 60] }, ROW(Above) },
        { "name": "Chosen", "rect": { "SizeDelta": [400, 60] }, ROW(Chosen) },
        { "name": "Below", "rect": { "SizeDelta": [400, 60], "AnchoredPosition": [0, -60] }, ROW(Below) })",
     R"lua(
        list:SetElementInfo(100, 99)
        list:SetUpdateFunction(function(index, _, row) write(row, index) end)
        return function() list:SetDefaultSelectIndex(5) end,
               function(place) list:SetDefaultSelectIndex(5 + place // 60) end,
               function() list:SetDefaultSelectIndex(15) end,
               function(row) return list:FindIndex(row) end)lua"},
};

// Each test gets a newly built list that is already open, with the Lua globals set for it.
class RowsUsedAgain : public ListDesk, public testing::WithParamInterface<Family>
{
protected:
    // GoogleTest sets the parameter before it constructs the fixture, so GetParam can be used here
    // already.
    RowsUsedAgain()
    {
        const Family &family = GetParam();
        std::string children = family.Children;
        // Replaces each ROW(path) by the text of a row, so ROW(Content/Row) gets fields such as
        // @Content/Row/Field. The search starts at the front each time and ends because the
        // inserted text has no "ROW(" of its own.
        for (size_t at; (at = children.find("ROW(")) != children.npos;)
        {
            const size_t end = children.find(')', at);
            const std::string path = children.substr(at + 4, end - at - 4);
            children.replace(at, end + 1 - at, std::regex_replace(ROW, std::regex("PATH"), path));
        }
        const std::string type = family.Class;
        std::string beside;
        // This has to be asked first: the enhanced list uses BESIDE too and would otherwise get
        // the plain ScrollRect of the next case.
        if (type.ends_with("EnhanceScrollView"))
            beside = R"({ "type": "Engine.ScrollRect" }, { "type": "SlidewellUI.Slidewell.Slidewell" },)";
        else if (family.Children == BESIDE) beside = R"({ "type": "Engine.ScrollRect", "Content": "@Content" },)";
        else if (type.ends_with("Pile") || type.ends_with("SliderList"))
            beside = R"({ "type": "UIButtonExtension" }, { "type": "Engine.Animator" },)";
        // What the list needs stands before the list itself among the components.
        mList = AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] }, "components": [
            { "type": "Engine.Image" }, )" +
                            beside + R"({ "type": ")" + type + "\", " + family.Components + R"( }], "children": [)" +
                            children + "] }",
                        type);
        // A row is filled many times, so write first clears the listeners of the entry before;
        // otherwise one press would count for both. It leaves the text of a field alone while
        // someone writes in it. The listeners keep the entry they were made for, so an edit that
        // ends late is still stored under the right one, and the assert checks that the list names
        // the same entry at that moment. It returns true because the update function of
        // ScrollViewAuto passes that on, and gives false from index 100.
        Run(R"lua(
            stored, shown, pressed = {}, {}, ""
            function write(row, entry)
                shown[row] = entry
                local part = row:Get(Quillmark.UI.LuaPart)
                Quillmark.UI.UIHelper.ClearLuaItemListner(part)
                local widgets = part:GetLuaTableParts()
                if not widgets.field.IsWriting then widgets.field.Text = stored[entry] or "" end
                widgets.field.OnEndEdit:Add(function(text)
                    stored[entry] = text
                    if entryOf then assert(entryOf(row) == entry, "it is told for " .. entryOf(row)) end
                    if whenWritten then whenWritten() end
                end)
                widgets.press.onClick:Add(function() pressed = pressed .. entry .. " " end)
                if whenFilled then whenFilled(widgets, entry) end
                return true
            end
            function all()
                local texts = ""
                for _, text in pairs(stored) do texts = texts .. text .. " " end
                return texts
            end)lua");
        // Comes last, since opening the list already calls write.
        Begin();
    }

    /// Also a list that was copied.
    void Begin() const
    {
        // Only a row directly below the list is found, as with BESIDE; where it lies in the
        // content, the scripts do not use this global.
        const Transform *row = mList->Transform().Find("Row");
        Lua().Globals().Set("row", row ? &row->Owner() : nullptr);
        // The script's functions become globals, so a second Begin replaces those of the first. A
        // script that returns only three leaves entryOf nil, and write then skips its assert.
        Run("open, move, refill, entryOf = (function() " + std::string(GetParam().Script) + " end)() open()");
        Pass(0.1);
    }

    static void Type(const std::string &aText)
    {
        // The frame after the stroke lets the field take it before a test looks.
        Input::Tell(Stroke{.Text = aText});
        Frame::Run(0.02);
    }
    static bool IsWriting()
    {
        // Nothing may be selected, or something without a field; both count as not writing.
        const SceneObject *selected = EventSystem::Current()->Selected();
        return selected && selected->Get<InputField>() && selected->Get<InputField>()->IsWriting();
    }
    /// The rows that are at least partly in view, by the entries that scripts have written last, with their places from
    /// the top: "12@-20 13@40".
    std::string Look() const
    {
        const RectTransform &list = mList->MakeRect();
        // Sorted by place, so the order of the row objects does not matter. Two rows at one place
        // are both kept, so a row that was left over shows up in the text.
        std::multimap<int, std::string> rows;
        for (const Quillmark::UI::LuaPart *row : mList->GetAllBelow<Quillmark::UI::LuaPart>(false))
        {
            // Takes the row's corner through the world into the list's own space, so scrolled or
            // nested content needs no special case.
            const Matrix way = list.FromWorld() * row->Transform().ToWorld();
            const Engine::Rect &rect = row->Owner().MakeRect().Rect();
            // Counted downwards from the upper edge of the list: a row whose top lies 20 above
            // that edge gets -20.
            const float top = list.Rect().Max().y - (way * Vector4(rect.Max(), 0, 1)).y;
            // Rows are 60 high and the list 400, so tops between -59 and 399 count. The margin of
            // 1 keeps a row that only touches an edge, at -60 or 400, from coming and going
            // through rounding.
            if (top > -59 && top < list.Size().y - 1)
                rows.emplace(std::lround(top), Lua().Globals().Get<LuaTable>("shown").Get<std::string>(&row->Owner()));
        }
        std::string look;
        for (const auto &[place, entry] : rows) look += entry + "@" + std::to_string(place) + " ";
        return look;
    }
    std::string LookAt(int aPlace) const
    {
        // Uses the global move, so Begin must have run for the list in question.
        Run("move(" + std::to_string(aPlace) + ")");
        Pass(0.1);
        return Look();
    }

    static std::string Global(const std::string &aName)
    {
        // Takes any Lua expression, not just a name, such as a call of all(). The outcome is text,
        // so nil is compared as "nil" and true as "True".
        return Lua().Run("return " + aName, "test").front().ToText();
    }

    // The list under test. The test with a copy points it to that, and Begin and Look then follow.
    SceneObject *mList = nullptr;
};

// Half way down the view: 100 lies in the left half of a row 400 wide, where the field is, and 300
// in the right half with the button.
constexpr Vector2 FIELD{100, 200}, BUTTON{300, 200};
}

// Writing and pressing belong to the entry on which they began, even when its row is given to
// another one before they end.
TEST_P(RowsUsedAgain, KeepToTheirEntries)
{
    const auto scroll = [] { Run("move(3000)"), Pass(0.1); };
    const auto turn = []
    {
        // The pointer has to be over the list for the wheel to reach it. Sixty turns with 0.04
        // seconds after each carry the row that is written in out of view.
        Input::Tell(PointerChange{PointerChange::EKind::MOVED, -1, FIELD});
        for (int i = 0; i < 60; ++i) Input::TurnWheel({0, -1}), Pass(0.04);
    };
    std::string all;
    for (const std::function<void()> &move : {std::function<void()>(scroll), std::function<void()>(turn)})
    {
        // Emptied for each way of moving, so that the one text found at the end comes from this
        // round.
        Run("stored = {} move(600)");
        Pass(0.1);
        Click(FIELD);
        ASSERT_TRUE(IsWriting());
        Type("Ada");
        Run("refill()");
        // Filling anew the entry that is being written must not end the writing; only moving away
        // does.
        Frame::Run(0.02);
        EXPECT_TRUE(IsWriting());
        move();
        EXPECT_FALSE(IsWriting());
        Type("lost");
        // Ending the edit has stored "Ada" once. Had it reached a second entry, this would be "Ada
        // Ada ", and "lost" must not have gone to any field.
        EXPECT_EQ(Global("all()"), "Ada ");
    }

    Run("move(600)");
    // Longer than the half second of the tween, so the row at the button has come to rest and a
    // later start can be told from the first.
    Pass(1);
    // Looks up what lies under the pointer each time, as another row object may be there after a
    // move.
    const auto plays = []
    { return EventSystem::Hits(BUTTON).front()->Owner().Get<Quillmark::UI::UITweener>()->isPlaying(); };
    EXPECT_FALSE(plays());
    Press(BUTTON);
    Run("move(3000)");
    Pass(0.1);
    // The row there now shows another entry and so begins its tween again, like a new one.
    EXPECT_TRUE(plays());
    // The press began on another entry, so letting go here is no click. The button is only
    // highlighted, because the pointer is over it, and a full click afterwards counts as usual.
    Release(BUTTON);
    EXPECT_EQ(Global("pressed"), "");
    EXPECT_EQ(EventSystem::Hits(BUTTON).front()->Owner().Get<Selectable>()->State(), Selectable::EState::HIGHLIGHTED);
    Click(BUTTON);
    EXPECT_NE(Global("pressed"), "");
}

// A script may move the list while the list is still filling rows or ending an edit; the place
// asked for last has to win.
TEST_P(RowsUsedAgain, MoveWhileTheyAreFilled)
{
    // The order matters: the list stands at 600 afterwards. If both looks were the same, the
    // comparisons below would prove nothing.
    const std::string there = LookAt(3000), back = LookAt(600);
    EXPECT_NE(there, back);
    for (const char *begin : {"refill()", "move(1800)", "open()"})
    {
        LookAt(600);
        // The hook removes itself before it moves, as move fills rows again and would otherwise
        // call it without end.
        Run("whenFilled = function() whenFilled = nil move(3000) end " + std::string(begin));
        Pass(0.1);
        // If the hook is still set, no row was filled, as with the table view, whose refill does
        // nothing. Then the list was never moved to 3000.
        const bool haveFilled = Global("whenFilled") == "nil"; // some keep all of theirs
        if (haveFilled) EXPECT_EQ(Look(), there) << begin;
        // A hook that was not used must not go off in the next round.
        Run("whenFilled = nil");
    }
    for (const int place : {600, 1800})
    {
        const std::string look = LookAt(place);
        LookAt(600);
        Click(FIELD);
        Type("Ada");
        // Moving to 3000 takes the row away from the field, which ends the edit, and that calls
        // move with the other place inside the first move. The inner one came later, so its look
        // is expected, be it the old place, 600, or a new one, 1800.
        Run("whenWritten = function() whenWritten = nil move(" + std::to_string(place) + ") end move(3000)");
        Pass(0.1);
        EXPECT_EQ(Look(), look) << place;
    }
}

// Opening a list again, also with a move before any frame has passed, must not leave rows behind
// that change what a later move shows.
TEST_P(RowsUsedAgain, AreThereWhereAListIsPutBackTo)
{
    const std::string look = LookAt(1800);
    for (const char *begin : {"open()", "open() move(600)", "move(600)"})
    {
        Run(begin);
        EXPECT_EQ(LookAt(1800), look) << begin;
    }
}

// A thrown list must come equally far when each of its changes is handed to a second list and
// comes back from there.
TEST_P(RowsUsedAgain, ComeAsFarWhereAnotherListFollows)
{
    auto *view = mList->Get<ScrollRect>();
    if (!view) return; // a wheel
    std::string looks[2];
    // The first round runs alone. The other list is tied on at its end, so only the second round
    // has a follower.
    for (std::string &look : looks)
    {
        // Speed left over from the first throw would otherwise carry the list away from 0.
        view->StopMovement();
        LookAt(0);
        Throw({200, 50}, {0, 300});
        Pass(1);
        look = Look();
        auto *other = SceneObject::Make("Other", &mCanvas->Transform())->Add<ScrollRect>();
        other->Content = SceneObject::Make("Content", &other->Transform());
        other->Content->MakeRect().SetSizeDelta({900, 900});
        // The two set each other's position, so the list gets its own place back while it still
        // glides; this must not stop it. The lambdas copy the pointers, because they outlive this
        // round.
        view->OnChanged.Add([=](Vector2 aPlace) { other->SetNormalizedPosition(aPlace); });
        other->OnChanged.Add([=](Vector2 aPlace) { view->SetNormalizedPosition(aPlace); });
    }
    EXPECT_EQ(looks[0], looks[1]);
}

// An animation goes on while a row keeps its entry, and is brought to its end when the row gets
// another.
TEST_P(RowsUsedAgain, GoOnForTheSameEntry)
{
    // A set drops what is equal, so comparing with a single value means that all bars have that
    // value.
    const auto bars = [this]
    {
        std::set<float> values;
        for (const auto *bar : mList->GetAllBelow<ProgressBar>()) values.insert(bar->Progress());
        return values;
    };
    // Away from 600 first, so that going there fills the rows and starts their bars. The hook
    // stays set this time, as each row needs it.
    LookAt(3000);
    Run("whenFilled = function(row) row.bar.Progress = 0 row.bar:PlayProgressAnimation(0, 1, 10) end");
    LookAt(600);
    EXPECT_EQ(bars(), std::set{0.f});
    // Without the hook nothing sets the bars anew, so a 0 here is left from the animation that is
    // still under way.
    Run("whenFilled = nil refill()");
    Pass(0.1);
    EXPECT_EQ(bars(), std::set{0.f});
    LookAt(3000);
    // The rows have passed to other entries, and their bars stand at 1, the end of the animation.
    EXPECT_EQ(bars(), std::set{1.f}) << "it was for another";

    // The list stands in a row itself, which gets another entry: also one with the number of the first, which has gone.
    auto *row = mList->Add<Quillmark::UI::LuaPart>();
    for (const auto &[next, isHidden] : {std::pair(7, false), std::pair(8, false), std::pair(7, true)})
    {
        // Goes back to 7 each time, also after the round that ended with 8, before new animations
        // start.
        row->ShowEntry(7);
        LookAt(3000);
        Run("whenFilled = function(row) row.bar.Progress = 0 row.bar:PlayProgressAnimation(0, 1, 10) end");
        LookAt(600);
        Run("whenFilled = nil");
        // Being put away in between makes the second 7 another entry than the first, although the
        // number is the same.
        if (isHidden) Quillmark::UI::LuaPart::PutAway(*mList), mList->SetActive(true);
        row->ShowEntry(next);
        Run("refill()");
        // No frame has passed since ShowEntry, so the bars must have been ended at once. A 1 is
        // expected for 8 and for the 7 that was put away, not for the plain 7.
        EXPECT_EQ(bars().contains(1), next == 8 || isHidden);
    }
    LookAt(3000);

    // It is emptied while it is hidden, or a script has hidden rows, and gets others.
    for (const char *hide : {"list.Owner.Active = false",
                             "for row, entry in pairs(shown) do if entry > 3 then row.Active = false end end"})
    {
        // Has the rows at 0 filled anew, so that all of them have a running bar before some or all
        // are hidden.
        LookAt(3000);
        Run("whenFilled = function(row) row.bar.Progress = 0 row.bar:PlayProgressAnimation(0, 1, 10) end");
        LookAt(0);
        // Takes SetItemCount if the list has it, else RefreshGroupCount for group 0, else nil.
        // Going to 0 and then to 10 entries gives up every row and hands rows out again while they
        // are hidden. A list with neither way is left as it is, and isEmptied tells so.
        Run("whenFilled = nil " + std::string(hide) + R"lua(
            local count = list.SetItemCount
                          or list.RefreshGroupCount and function(_, number) list:RefreshGroupCount(0, number) end
            for _, number in ipairs({ 0, 10 }) do
                if count then count(list, number) refill() end
            end
            list.Owner.Active = true
            isEmptied = count ~= nil)lua");
        Pass(0.1);
        if (Global("isEmptied") == "True") EXPECT_EQ(bars(), std::set{1.f}) << hide;
    }
}

// A copy brings along the rows that were in use; it has to take them over rather than add its own
// on top.
TEST_P(RowsUsedAgain, StayWithTheirListWhereThatIsCopied)
{
    const std::string look = LookAt(600);
    SceneObject *copy = SceneObject::Copy(*mList, mList->Transform().Parent());
    // Hidden, so that only the copy is seen and used from here on.
    mList->SetActive(false);
    mList = copy;
    // Has to come before Begin, as some scripts already call the list while they are read and not
    // only in open.
    Lua().Globals().Set("list", copy->Get(*Class::Named(GetParam().Class)));
    // Its keys are the row objects of the first list, which say nothing about the copy.
    Run("shown = {}");
    Begin();
    EXPECT_EQ(LookAt(600), look);
}

using PartsUsedAgain = ListDesk;

// The same rule for parts made by CreatePart: a press that began on one entry is no click on the
// next.
TEST_F(PartsUsedAgain, HearNoPressOnTheEntryBefore)
{
    AddList(R"({ "name": "Page", "rect": {}, "children": [
        { "name": "Row", "rect": { "SizeDelta": [400, 400] }, "components": [{ "type": "Engine.Image" },
            { "type": "QuillButton" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [
                { "PartName": "press", "ObjPart": "@Row", "PartType": "QuillButton" }] }] }] })",
            "Engine.RectTransform");
    // Here fill adds listeners without clearing any, so CreatePart alone must see to it that the
    // earlier entry is no longer heard.
    Run(R"lua(
        pressed = ""
        local row = list:Find("Row").Owner
        function fill(...)
            local entries = { ... }
            Quillmark.UI.UIHelper.CreatePart(row, list, #entries, function(index, widgets)
                widgets.press.onClick:Add(function() pressed = pressed .. entries[index] end)
            end)
        end
        fill("first"))lua");
    Frame::Run(0.02);
    Press({200, 200});
    // Down to no entry and back to one without a frame between, while the pointer is still held
    // down.
    Run("fill() fill('second')");
    Frame::Run(0.02);
    Release({200, 200});
    EXPECT_EQ(Lua().Globals().Get<std::string>("pressed"), "");
    Click({200, 200});
    // Just "second": had the first listener stayed, the text would hold "first" too.
    EXPECT_EQ(Lua().Globals().Get<std::string>("pressed"), "second");
}

// GoogleTest wants unique names of letters, digits and underscores, which the last part of the
// class name gives and the full name with its dots would not.
INSTANTIATE_TEST_SUITE_P(All, RowsUsedAgain, testing::ValuesIn(FAMILIES),
                         [](const auto &aInfo) { return aInfo.param.Name(); });
