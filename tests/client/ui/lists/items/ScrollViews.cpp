/*
 * Tests the scroll views that scripts fill through callbacks, and with them the item pools and a
 * grid whose items are added one by one. A typical test builds a list from JSON, runs scripts on
 * it as the Lua global `list`, and compares the rows seen with text such as "7@10", a row's text
 * and its place along the view. The parameterised tests run over four models, which pair a Lua
 * script with a C++ function that computes from the same numbers where rows belong. A hook in the
 * callbacks lets tests interfere while a list is being filled.
 */
#include "tests/client/ui/lists/ListDesk.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/lists/items/ItemPool.h"
#include "client/ui/widgets/ProgressBar.h"
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "tests/support/Console.h"

#include <cmath>
#include <random>

using namespace Engine;

namespace
{
/// Lists of 400 x 400 whose items are 90 x 90, with 10 between them where a list has a spacing.
class ScrollViews : public ListDesk
{
protected:
    // aFields goes right behind other JSON fields, so it is either empty or begins with a comma. A
    // second call in one test makes `mView` point at the new list, so a test that still needs the
    // old one has to keep or destroy it before.
    void AddView(const std::string &aClass, const std::string &aFields = "", bool aHasHead = false)
    {
        // `item` lacks its opening brace and name, so that the same text completes both Item and
        // Head.
        const std::string type = "Quillmark.Framework.UI_v2." + aClass,
                          item = R"("rect": { "SizeDelta": [90, 90] }, "components": [{ "type": "Engine.Label" }] })",
                          head = R"({ "name": "Head", )" + item;
        SceneObject *object =
            AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] }, "components": [{ "type": "Engine.Image" },
                { "type": ")" +
                        type + R"(", "Content": "@View/Content", "Viewport": "@View")" + aFields + R"( }],
                "children": [{ "name": "View", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                    "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] },
                        "children": [{ "name": "Item", )" +
                        item + (aHasHead ? "," + head : "") + R"(] }] },
                    { "name": "Tall", "active": false, "rect": { "SizeDelta": [190, 190] } }] })",
                    type);
        // `meanwhile` is called once, by one of the next callbacks. If it gives true, that does nothing more.
        Run(R"lua(
            function write(item, text)
                if not interrupt() then item:Get(Engine.Label).Text = tostring(text) end
            end
            function interrupt()
                if not meanwhile then return end
                calls = calls - 1
                if calls > 0 then return end
                local now = meanwhile
                meanwhile = nil
                return now()
            end)lua");
        mView = object->Get<ScrollRect>();
    }
    std::string Seen() const { return Look(*mView, mIsVertical); }
    // Leaves out the Item template, which is a child of Content too. A Head template, where there
    // is one, is still counted.
    size_t Copies() const { return mView->Content->Transform().Children().size() - 1; }

    ScrollRect *mView = nullptr;
    bool mIsVertical = true;
};

// Open compares Rows with these two before they are defined, hence the declarations.
std::vector<SeenRow> InSections(const std::vector<int> &aData);
std::vector<SeenRow> BelowHeads(const std::vector<int> &aData);

/// A list over the table `data`, one small number for each row, with what should be seen of it.
struct Model
{
    const char *Class;
    const char *Fields;
    /// Defines `update`, which tells the list that `data` has changed.
    const char *Script;
    // Computes where rows stand along the whole content, those out of view included, without
    // asking the list.
    std::vector<SeenRow> (*Rows)(const std::vector<int> &aData);
};

class ScrollViewModels : public ScrollViews, public testing::WithParamInterface<std::tuple<Model, bool>>
{
protected:
    void Open()
    {
        const Model &model = std::get<Model>(GetParam());
        mIsVertical = std::get<bool>(GetParam());
        // The callbacks read `data`, so the table has to exist before `reset` hands them to the
        // list.
        Run("data = {}");
        std::string fields = model.Fields;
        // The model with heads calls its direction field ArrangeType, the others mArrangeType. The
        // function in Rows tells which model it is.
        if (!mIsVertical)
            fields +=
                model.Rows == &BelowHeads ? R"(, "ArrangeType": "Horizontal")" : R"(, "mArrangeType": "Horizontal")";
        AddView(model.Class, fields, model.Rows == &InSections || model.Rows == &BelowHeads);
        // The model's script becomes the body of `reset`, so that a list can be set up again after
        // Clean or as a copy. `way` gives positions their sign: content that runs right moves
        // towards negative x, so 500 onwards is -500 there.
        Run("function reset() " + std::string(model.Script) + " end reset() way = " + (mIsVertical ? "1" : "-1"));
    }
    void SetData(std::vector<int> aData)
    {
        // Check computes from mData while the callbacks answer from `data`. A test that changes
        // `data` in Lua alone has to bring mData into line before it calls Check.
        mData = std::move(aData);
        std::string numbers;
        for (const int number : mData) numbers += std::to_string(number) + ",";
        Run("data = {" + numbers + "} update()");
    }
    /// Each row where it belongs, once, and nothing else.
    void Check(const std::string &aAfter) const
    {
        // How far the content has moved past the beginning of the view. At 100, a row laid out at
        // 110 must be seen at 10.
        const float start = mIsVertical ? mView->Content->MakeRect().AnchoredPosition().y
                                        : -mView->Content->MakeRect().AnchoredPosition().x;
        const auto isSeen = [](const SeenRow &aRow) { return aRow.End > 0.1f && aRow.Start < 399.9f; };
        // The class has to be named, as ScrollViews::Seen hides the one that takes a view.
        std::vector<SeenRow> seen = ListDesk::Seen(*mView, mIsVertical);
        std::erase_if(seen, [&](const SeenRow &aRow) { return !isSeen(aRow); });
        std::string missing;
        for (SeenRow row : std::get<Model>(GetParam()).Rows(mData))
        {
            row.Start -= start;
            row.End -= start;
            if (!isSeen(row)) continue;
            // An expected row strikes out one seen row with its text and place. A row that shows
            // twice or in the wrong place is thus left over and fails the check, as does an
            // expected one without a partner.
            const auto same =
                std::ranges::find_if(seen, [&](const SeenRow &aRow)
                                     { return aRow.Text == row.Text && std::abs(aRow.Start - row.Start) < 0.1f; });
            if (same != seen.end()) seen.erase(same);
            else missing += row.Text + "@" + std::to_string(row.Start) + " ";
        }
        EXPECT_TRUE(missing.empty() && seen.empty())
            << aAfter << ": without " << missing << "there are " << Seen() << " from " << start;
    }

    std::vector<int> mData;
};

std::vector<SeenRow> Stacked(const std::vector<int> &aData, float aSpacing, auto aAdd)
{
    std::vector<SeenRow> rows;
    float place = 0;
    // The length moves the next row on but doesn't stretch this one, which ends 90 after its start
    // even where 190 are kept for it.
    const auto add = [&](const std::string &aText, float aLength)
    {
        rows.push_back({aText, place, place + 90});
        place += aLength + aSpacing;
    };
    for (size_t i = 0; i < aData.size(); ++i) aAdd(int(i), aData[i], add);
    return rows;
}

std::vector<SeenRow> InLines(const std::vector<int> &aData)
{
    std::vector<SeenRow> rows;
    for (size_t i = 0; i < aData.size(); ++i)
    {
        // Two items share a line, so this has to stay a division of whole numbers: items 4 and 5
        // both give 2 and stand at 210.
        const float place = 10 + float(i / 2) * 100;
        rows.push_back({std::to_string(i), place, place + 90});
    }
    return rows;
}

std::vector<SeenRow> OfTwoSizes(const std::vector<int> &aData)
{
    // Odd numbers take the tall size, as in `RECTS`. For {1, 0, 0} the rows stand at 0, 200 and
    // 300, since the first keeps 190 + 10.
    return Stacked(aData, 10,
                   [](int aIndex, int aNumber, auto aAdd)
                   { aAdd(std::to_string(aIndex), aNumber % 2 == 1 ? 190 : 90); });
}

std::vector<SeenRow> InSections(const std::vector<int> &aData)
{
    std::vector<SeenRow> rows;
    float place = 10;
    for (size_t i = 0; i < aData.size(); ++i)
    {
        rows.push_back({"S" + std::to_string(i), place, place + 90});
        for (int j = 0; j < aData[i]; ++j)
        {
            const float line = place + 100 + float(j / 2) * 100;
            rows.push_back({std::to_string(i) + "." + std::to_string(j), line, line + 90});
        }
        // A single item left over still takes a whole line. For {3, 0}, S0 is at 10, its items at
        // 110, 110 and 210, and S1 at 10 + 100 + 2 * 100 = 310.
        place += 100 + float((aData[i] + 1) / 2) * 100;
    }
    return rows;
}

std::vector<SeenRow> BelowHeads(const std::vector<int> &aData)
{
    // Rows follow without spacing: {1, 0} puts H0 at 0, 0.0 at 90 and H1 at 180.
    return Stacked(aData, 0,
                   [](int aIndex, int aNumber, auto aAdd)
                   {
                       aAdd("H" + std::to_string(aIndex), 90);
                       for (int i = 0; i < aNumber; ++i) aAdd(std::to_string(aIndex) + "." + std::to_string(i), 90);
                   });
}

// This list is told no count. The callback says whether item i exists, counting from 0: with three
// numbers, items 0 to 2 get true, and the false for item 3 ends the list, though `write` has
// already been called for it.
constexpr const char *ANY = R"lua(
    function update() list:UpdateItem(true) end
    list:SetUpdateFunction(function(i, item) write(item, i) return i < #data end, false))lua";
// The list counts from 0 and Lua tables from 1, hence `i + 1`. `or 0` answers for an index past
// the end, as when `data` has become shorter and the list hasn't been told yet.
constexpr const char *RECTS = R"lua(
    function update() list:SetItemCount(#data) list:UpdateItem() end
    list:SetUpdateFunction(function(i, item) write(item, i) end, function(i) interrupt() return (data[i + 1] or 0) % 2 end))lua";
// `heads` and `numbers` are local to one run of `reset`, so setting up again starts without old
// heads. Lua evaluates both right sides before it assigns, so `#heads` is still the old length
// there and the first head gets number 0; afterwards `#heads - 1` gives the same number for its
// text. Surplus heads are taken from the end, which keeps the numbers of the others right.
constexpr const char *SECTIONS = R"lua(
    local heads, numbers = {}, {}
    function update()
        while #heads > #data do list:DestroySeparator(table.remove(heads)) end
        while #heads < #data do
            local head = list:CreateSeparator(0)
            heads[#heads + 1], numbers[head] = head, #heads
            write(head, "S" .. #heads - 1)
        end
        for i, head in ipairs(heads) do list:SetSeparatorItemCount(head, data[i]) end
    end
    list:SetUpdateFunction(function(head, i, item) write(item, numbers[head] .. "." .. i) end, false))lua";
constexpr const char *BELOW = R"lua(
    function update() list:SetItemCount(#data) list:UpdateItem(true) end
    list:SetUpdateFunction(function(i, item) write(item, "H" .. i) end, function(i) interrupt() return data[i + 1] end,
                           function(i, j, item) write(item, i .. "." .. j) end))lua";
constexpr const char *HEADS = R"(, "ItemTemplete": "@View/Content/Head", "SubItemTemplete": "@View/Content/Item")";
// The size callback answers with an index into these, counted from 0: 0 is Item with 90 and 1 is
// Tall with 190.
constexpr const char *SIZES = R"(, "mItemTempleteRects": [{ "Target": "@View/Content/Item" }, { "Target": "@Tall" }])";
}

TEST_P(ScrollViewModels, GiveScriptsInTheMidstOfCallbacksWhatTheyAskFor)
{
    Open();
    const std::vector<int> many(40, 3), few{1, 2, 0, 1};
    // Runs through 1, 2, 4, 7, 11, 17, 26 and 40, so that the interruption comes early or late in
    // a fill without a round for each callback.
    for (int calls = 1; calls < 60; calls = calls * 3 / 2 + 1)
        for (const char *action : {"update()", "data = few update()", "list:SetContentPosition(way * 555) update()",
                                   "list:Clean() reset() update()", "list:SetContentPosition(way * 100)"})
            for (const char *begin : {"update()", "data = few update()", "list:SetContentPosition(way * 777)"})
            {
                SetData(many);
                // Lets each round begin at the same place, wherever the last one ended.
                Run("list:SetContentPosition(0)");
                // `interrupt` counts `calls` down and clears `meanwhile` before running it, so
                // callbacks that the action sets off don't run it again. These actions return
                // nothing, so the interrupted callback still writes its item. If `begin` leads to
                // fewer callbacks than `calls`, the action doesn't run at all, and the last
                // assignment keeps it from going off later in Pass.
                Run("few = {1, 2, 0, 1} calls = " + std::to_string(calls) + " meanwhile = function() " + action +
                    " end " + begin + " meanwhile = nil");
                Pass(0.02);
                // Whether `data` was swapped depends on `begin`, on the action and on whether that
                // ran, so Lua is asked. The lengths, 40 and 4, tell the tables apart.
                mData = Lua().Run("return #data", "test").front().ToText() == "4" ? few : many;
                Check(std::string(begin) + " with " + action + " after " + std::to_string(calls));
            }
}

TEST_P(ScrollViewModels, ShowWhatIsInViewWhateverHappens)
{
    Open();
    // A fixed seed for each direction, so that a failing step can be repeated.
    std::mt19937 random(mIsVertical ? 1 : 2);
    // Gives a number from 0 to aMost, both included.
    const auto any = [&](int aMost) { return int(random() % uint32_t(aMost + 1)); };
    const auto make = [&](int aCount)
    {
        std::vector<int> data(size_t(aCount), 0);
        for (int &number : data) number = any(5);
        return data;
    };
    SetData(make(40));
    Check("opening");
    for (int i = 0; i < 60 && !HasFailure(); ++i)
    {
        const float way = float(any(600) - 300);
        const int action = any(6);
        // The finger goes along both axes, so one gesture serves lists that run down and lists
        // that run right.
        if (action == 0) Drag({200, 200}, {-way, way});
        else if (action == 1) Throw({200, 200}, {-way, way}, 2);
        else if (action == 2)
        {
            Input::TurnWheel({0, float(any(10) - 5)});
            Pass(0.02);
        }
        else if (action == 3)
            Run("list:SetContentPosition(" + std::to_string(any(3000) * (mIsVertical ? 1 : -1)) + ")");
        else if (action == 4) Pass(1);
        else if (action == 5) SetData(make(any(40)));
        else
        {
            std::vector<int> data = mData;
            // Empty data has to be left alone: any(-1) would take a remainder by zero.
            if (!data.empty()) data[size_t(any(int(data.size()) - 1))] = any(5);
            SetData(std::move(data));
        }
        Check("step " + std::to_string(i) + " of kind " + std::to_string(action));
    }
    // Rows have to be used again: if each fill made new ones, sixty steps would go far beyond
    // this.
    EXPECT_LE(Copies(), 100u);
}

TEST_P(ScrollViewModels, BeginAnewWhereTheyAreCopied)
{
    Open();
    SetData(std::vector<int>(40, 3));
    Run("list:SetContentPosition(way * 500)");
    // The list is copied while it is filled and scrolled, so rows come along with it. Once the
    // original is gone, both mView and the Lua global must point at the copy before `reset` gives
    // it callbacks. Four new numbers in place of forty then show whether any copied row is left
    // standing.
    SceneObject *copy = SceneObject::Copy(mView->Owner(), mView->Transform().Parent());
    DestroyNow(&mView->Owner());
    mView = copy->Get<ScrollRect>();
    Lua().Globals().Set("list", mView);
    Run("reset()");
    SetData({1, 2, 0, 1});
    Pass(0.1);
    Check("another fill");
}

TEST_P(ScrollViewModels, OutliveAnyNumber)
{
    Open();
    SetData(std::vector<int>(2000, 2));
    ExpectToOutliveAnyNumber(*mView, mIsVertical);
}

// The bool becomes mIsVertical, so each model runs in both directions. GoogleTest wants names of
// letters and digits, so class and direction are simply joined, as in ScrollViewAutoDown.
INSTANTIATE_TEST_SUITE_P(
    All, ScrollViewModels,
    testing::Combine(testing::Values(Model{"ScrollViewAuto", "", ANY, &InLines},
                                     Model{"ScrollViewAutoWithRectItem", SIZES, RECTS, &OfTwoSizes},
                                     Model{"ScrollViewAutoWithSeparator", "", SECTIONS, &InSections},
                                     Model{"ScrollViewAutoWithSubItem", HEADS, BELOW, &BelowHeads}),
                     testing::Bool()),
    [](const auto &aInfo)
    { return std::get<Model>(aInfo.param).Class + std::string(std::get<bool>(aInfo.param) ? "Down" : "Across"); });

TEST_F(ScrollViews, ShowNoTemplateWhileTheyAreEmpty)
{
    struct
    {
        // Functions are the arguments for SetUpdateFunction, whose number and kind differ from
        // class to class.
        const char *Class, *Fields, *Functions;
        bool HasHead;
    } cases[] = {
        {"ScrollViewAuto", "", "fill, false", false},
        {"ScrollViewAutoWithSeparator", "", "fill, false", true},
        {"ScrollViewAutoWithRectItem", SIZES, "fill, fill", false},
        {"ScrollViewAutoWithSubItem", HEADS, "fill, fill, fill", true},
    };
    for (const auto &[type, fields, functions, hasHead] : cases)
    {
        AddView(type, fields, hasHead);
        // The empty script comes first and checks the list as it was loaded; the second gives it
        // callbacks but no count of items.
        for (const std::string &script : {std::string(), "local function fill() return 0 end list:SetUpdateFunction(" +
                                                             std::string(functions) + ")"})
        {
            Run(script);
            // The templates are children of Content themselves, so they have to be inactive here
            // just as any row.
            for (const Transform *child : mView->Content->Transform().Children())
                EXPECT_FALSE(child->Owner().Active()) << type << ": " << child->Name() << " after \"" << script << "\"";
        }
        DestroyNow(&mView->Owner());
    }
}

TEST_F(ScrollViews, ShowTheirItemsOnceThereIsRoom)
{
    AddView("ScrollViewAuto", R"(, "mGroupItemCount": 1)");
    mView->Owner().MakeRect().SetSizeDelta({400, -400}); // as when a keyboard takes more than there is
    Run("list:SetUpdateFunction(function(index, item) write(item, index) return index < 9 end, true)");
    // The callback was handed over while there was no room, and the list has to fill itself now
    // without being told again. Items 0 to 2 begin before 250; the next would stand at 310.
    mView->Owner().MakeRect().SetSizeDelta({400, 250});
    Pass(0.1);
    EXPECT_EQ(Seen(), "0@10 1@110 2@210");
}

TEST_F(ScrollViews, EndWhereTheScriptSaysAndAskForMoreWhenTheEndIsPulled)
{
    AddView("ScrollViewAuto", R"(, "mLessOneLineToCentre": true)");
    Run(R"lua(
        count, pulled = 0, 0
        list:SetUpdateFunction(function(i, item) write(item, i) return i < count end, true)
        list:SetPullMoreFunction(function()
            pulled = pulled + 1
            count = count + 4
            list:UpdateItem(true)
        end))lua");
    const auto pulled = [] { return Lua().Run("return pulled", "test").front().ToText(); };
    struct
    {
        int Count;
        const char *Seen;
    } cases[] = {{0, ""}, {1, "0@150"}, {2, "0@150 1@150"}, {3, "0@10 1@10 2@110"}, {0, ""}};
    // One or two items make a single line, which stands at 150 instead of 10. A third opens a
    // second line, and the list begins at 10 again. `pulled` isn't set back between cases, so the
    // "0" expected further down also covers these drags.
    for (const auto &[count, seen] : cases)
    {
        Run("count = " + std::to_string(count) + " list:UpdateItem(true)");
        EXPECT_EQ(Seen(), seen);
        Drag({200, 200}, {0, 150});
        EXPECT_EQ(Seen(), seen); // there is nowhere to go
    }

    Run("count = 10 list:UpdateItem(true) list:JumpToEnd()");
    Drag({200, 200}, {0, 60}); // not far enough
    Pass(1);
    EXPECT_EQ(pulled(), "0");
    // Ten steps of 25 pull the end 250 along. The callback may come only with the release, and
    // only once. It raises the count from 10 to 14, so item 10 is the first new one and opens the
    // sixth line.
    Press({200, 100});
    for (int i = 1; i <= 10; ++i) MoveTo({200, 100 + float(i) * 25});
    EXPECT_EQ(pulled(), "0");
    Release({200, 350});
    Pass(1);
    EXPECT_EQ(pulled(), "1");
    EXPECT_NE(Seen().find("10@"), std::string::npos) << Seen(); // it stays where the new items begin
}

TEST_F(ScrollViews, JumpAndBringCutItemsIntoView)
{
    mCanvas->Owner().SetActive(false); // scripts may prepare a screen that doesn't show yet
    AddView("ScrollViewAuto", R"(, "mGroupItemCount": 1)");
    Run("count = 100000 list:SetUpdateFunction(function(i, item) write(item, i) return i < count end, true)");
    struct
    {
        // The cases build on one another: a script starts from the place and count that the one
        // before it left.
        const char *Script, *Seen;
    } cases[] = {
        {"list:JumpTo(7)", "7@10 8@110 9@210 10@310"},
        {"list:JumpTo(-5)", "7@10 8@110 9@210 10@310"},
        {"list:SetContentPosition(730) assert(list:ShowEdgeItem(7))", "7@10 8@110 9@210 10@310"},
        {"list:SetContentPosition(730) assert(list:ShowEdgeItem(11))", "8@10 9@110 10@210 11@310"},
        {"assert(not list:ShowEdgeItem(9) and not list:ShowEdgeItem(500))", "8@10 9@110 10@210 11@310"},
        {"list:JumpTo(99996)", "99996@10 99997@110 99998@210 99999@310"},
        {"count = 6 list:UpdateItem(true)", "2@0 3@100 4@200 5@300"},
        {"list:JumpTo(2147483647)", "2@0 3@100 4@200 5@300"},
        {"list:JumpTo(0)", "0@10 1@110 2@210 3@310"},
    };
    // Items stand 100 apart from 10 on, so JumpTo(7) means a position of 700. At 730, item 7 at
    // 710 is cut off and ShowEdgeItem goes back to 700; item 11 ends at 1200, so it goes on to
    // 800. Item 9 is wholly in view and 500 far outside, so both give false and nothing moves.
    // With a count of 6 the content is 10 + 6 * 100 = 610 long, and its end at 610 - 400 = 210
    // puts item 2 at 0.
    for (const auto &[script, seen] : cases)
    {
        Run(script);
        EXPECT_EQ(Seen(), seen) << script;
        // The first script has run and been checked on the inactive canvas; the others find an
        // active one.
        mCanvas->Owner().SetActive(true);
    }
    // The larger view has to be filled with two more rows although no script asks for it.
    mView->Rect().SetSizeDelta({400, 600});
    Pass(0.02);
    EXPECT_EQ(Seen(), "0@10 1@110 2@210 3@310 4@410 5@510");

    // It flies on if what follows it sends it to where it is, and only then.
    Run("count = 100 list.OnChanged:Add(function() list:SetContentPosition(list:GetContentPosition() + more) end)");
    for (const auto &[script, flies] : {std::pair("", true), std::pair("more = 1", false),
                                        std::pair("list:SetContentPosition(list:GetContentPosition())", false)})
    {
        // The handler adds `more` to a position, so it must be a number before the throw changes
        // anything.
        Run("more = 0");
        Throw({200, 100}, {0, 200});
        Run(script);
        Pass(0.02);
        // The handler setting the very same place leaves the velocity alone. A place that is off
        // by 1, or the same call made from outside the handler, ends the flight.
        EXPECT_EQ(mView->Velocity.y != 0, flies) << script;
    }
}

TEST_F(ScrollViews, GlideTogetherThoughTheyGetLongerOnTheirWay)
{
    ScrollRect *views[2];
    for (ScrollRect *&view : views)
    {
        AddView("ScrollViewAuto", R"(, "mGroupItemCount": 1)");
        Run("list:SetUpdateFunction(function(i, item) write(item, i) return i < 100 end, true)");
        // The next AddView replaces mView, so it is kept here.
        view = mView;
    }
    // The comparison serves as an index: the first view gets views[1] and the second views[0]. A
    // change in either one therefore sets the other, which calls back in turn, and this must not
    // end the flight.
    for (ScrollRect *view : views)
        view->OnChanged.Add([other = views[view == views[0]]](Vector2 aPlace)
                            { other->SetVerticalPosition(aPlace.y); });
    // Only the first view is set in motion; the second has to be carried along to the same place.
    views[0]->Velocity = {0, 2000};
    Pass(3);
    for (const ScrollRect *view : views) EXPECT_NEAR(view->Content->MakeRect().AnchoredPosition().y, 1000, 10);
}

TEST_F(ScrollViews, AskScriptsOnlyAboutWhatIsNearWhileThePlayerScrolls)
{
    struct
    {
        const char *Class, *Fields, *Start, *End;
    } cases[] = {
        {"ScrollViewAutoWithRectItem", SIZES, "3@0 4@100 5@300", "89995@0 89996@100 89997@200 89998@300"},
        {"ScrollViewAutoWithSubItem", HEADS, "3@-30 4@60 4.0@150 5@240 6@330",
         "99994@-50 99995@40 99996@130 99997@220 99998@310"},
    };
    for (const auto &[type, fields, start, end] : cases)
    {
        AddView(type, fields, true);
        // `asked` counts calls of the size callback and `filled` those that write an item. The
        // first update has to ask about all 100000, but after that a move of 110 may ask fewer
        // than 12 times and fill fewer than 3. Item 4 grows in between without the list being
        // told, so the list has to find out when it asks again near that place.
        Run(R"lua(
            asked, filled, more = 0, 0, {}
            local function size(i) asked = asked + 1 return more[i] or 0 end
            local function fill(i, item) filled = filled + 1 write(item, i) end
            list:SetUpdateFunction(fill, size, function(i, j, item) write(item, i .. "." .. j) end)
            list:SetItemCount(100000)
            list:UpdateItem(true)
            assert(asked >= 100000)
            asked, filled, more[4] = 0, 0, 1
            list:SetContentPosition(110)
            assert(asked < 12 and filled < 3)
            list:SetContentPosition(300))lua");
        // Item 4 is longer by 100 in the first class and by a sub item of 90 in the second. Item 5
        // thus stands at 500 + 100 - 300 = 300, or at 450 + 90 - 300 = 240.
        EXPECT_EQ(Seen(), start);
        // The growth has to count far down as well: without it, item 89995 would stand at 8999500
        // - 8999600 = -100 instead of 0.
        Run("list:SetContentPosition(8999600)");
        EXPECT_EQ(Seen(), end); // the one that has grown has moved them
        DestroyNow(&mView->Owner());
    }
}

TEST_F(ScrollViews, ExpandTheSelectedHead)
{
    AddView("ScrollViewAutoWithSubItem", HEADS + std::string(R"(, "SingleSelectMode": true)"), true);
    // The count callback asserts that it is asked about the selected head alone, so `select` has
    // to set `selected` before it calls the list. `below` ends up as the sub item filled last. Sub
    // items are moved to x = 20 to see that scrolling leaves that as it is.
    Run(R"lua(
        heads = {}
        list:SetUpdateFunction(function(i, item) write(item, "H" .. i) heads[i] = item end,
                               function(i) assert(i == selected) return 3 end,
                               function(i, j, item)
                                   write(item, i .. "." .. j)
                                   below = item
                                   item.Transform.AnchoredPosition = Engine.Vector2(20, item.Transform.AnchoredPosition.y)
                               end)
        list:SetItemCount(100)
        function select(i) selected = i list:SetItemSelect(i) end)lua");
    struct
    {
        const char *Script, *Seen;
    } cases[] = {
        {"select(2) assert(list:FindItemIndex(heads[2]) == 2 and list:FindSubItemIndex(below) == 20002)",
         "H2@0 2.0@90 2.1@180 2.2@270 H3@360"},
        {"select(0)", "H0@0 0.0@90 0.1@180 0.2@270 H1@360"},
        {"list:SetContentPosition(100) assert(below.Transform.AnchoredPosition.x == 20)",
         "0.0@-10 0.1@80 0.2@170 H1@260 H2@350"},
        {"select(99)", "H98@-50 H99@40 99.0@130 99.1@220 99.2@310"},
        {"select(99)", "H95@-50 H96@40 H97@130 H98@220 H99@310"},
        {"list:SetItemCount(3) select(1)", "H1@0 1.0@90 1.1@180 1.2@270 H2@360"},
        {"list:Clear()", ""},
    };
    // An open head takes 90 + 3 * 90 = 360, which is where the next one follows. After the first
    // script `below` is 2.2, which the list numbers 20002. Head 99 opens at the end of the list:
    // 9270 - 400 = 8870 is as far as it goes, which puts H99 at 8910 - 8870 = 40. Selecting it
    // again folds it, and at 9000 - 400 = 8600 it stands at 310.
    for (const auto &[script, seen] : cases)
    {
        Run(script);
        EXPECT_EQ(Seen(), seen) << script;
    }
    // The canvas is an object but no row, so each search gives -1 and writes a line of its own.
    const ExpectedLine line("Can't find Item[Canvas]."), lineBelow("Can't find Sub Item[Canvas].");
    Run(R"lua(local canvas = Engine.SceneObject.Find("Canvas")
        assert(list:FindItemIndex(canvas) == -1 and list:FindSubItemIndex(canvas) == -1))lua");
}

TEST_F(ScrollViews, GoOnWithWhatRunsInRowsThatOpenWhereTheyAreSetUpAgain)
{
    AddView("ScrollViewAutoWithSubItem", HEADS, true);
    // `head` takes the object of item 0, and `or head` keeps it when other items are filled. The
    // bar needs 10 to get from 0 to 1, so three steps of 0.1 bring it to about 0.03. Beyond 0.5,
    // filling the row again would have cut the animation short.
    Run(R"lua(
        function set()
            list:SetUpdateFunction(function(i, item) write(item, i) head = i == 0 and item or head end,
                                   function() return 0 end, function() end)
        end
        set()
        list:SetItemCount(3)
        bar = head:Add(ProgressBar)
        bar.Progress = 0
        bar:PlayProgressAnimation(0, 1, 10))lua");
    // A page is shown again, and a countdown goes on.
    for (const char *step : {"set() list:SetItemCount(3)", "list:UpdateItem(true)", "list:SetItemCount(4)"})
    {
        Run(step);
        Pass(0.1);
        EXPECT_LT(Lua().Globals().Get<ProgressBar *>("bar")->Progress(), 0.5f) << step;
    }
    EXPECT_EQ(Seen(), "0@0 1@90 2@180 3@270");

    // The original shows four rows when it is copied. The copy is told of 0 items and must not
    // leave those rows standing.
    mView = SceneObject::Copy(mView->Owner(), mView->Transform().Parent())->Get<ScrollRect>();
    Lua().Globals().Set("list", mView);
    Run("set() list:SetItemCount(0)");
    Pass(0.1);
    EXPECT_EQ(Seen(), "") << "a copy has rows of its own";
}

TEST_F(ScrollViews, FadeItemsInWhenTheScriptSaysSo)
{
    AddView("ScrollViewAuto", R"(, "mItemFadein": true)");
    // The template gets its Animation before the first fill, so that rows copied from it have one
    // too.
    Run(R"lua(
        local item = list.Content.Transform:Child(0).Owner
        item:Add(Engine.Animation)
        list:SetUpdateFunction(function(i, item) write(item, i) return i < 9 end, true))lua");
    EXPECT_EQ(Seen(), "");
    // Item 2 is the first of the second line, hence 110. There are nine items, so 500 names none
    // and must pass without effect.
    Run("list:PlayFadeInAnim(2) list:PlayFadeInAnim(500)");
    EXPECT_EQ(Seen(), "2@110");
    // A new size lays the rows out again, which must neither show the items still waiting nor hide
    // the one that has faded in.
    mView->Rect().SetSizeDelta({400, 300}); // as by a layout group
    Pass(0.5);
    EXPECT_EQ(Seen(), "2@110");
    Run("list:UpdateItem(true)"); // to fade in once more
    EXPECT_EQ(Seen(), "");
    // The callback removes itself first, as the jump inside it may lead to another update that
    // would call it again. Items 6 and 7 share a line, so text that begins with "7@" means that
    // item 6 is still hidden.
    Run(R"lua(
        list:SetUpdateProgressCallback(nil, function()
            list:SetUpdateProgressCallback(nil, nil)
            list:JumpTo(6)
            list:PlayFadeInAnim(7)
        end)
        list:UpdateItem(true))lua");
    EXPECT_EQ(Seen().substr(0, 2), "7@") << Seen();
}

TEST_F(ScrollViews, TellScriptsWhatFails)
{
    AddView("ScrollViewAuto");
    // Without its template the list can't be filled, and the script has to hear of it as an error.
    // The second try makes sure that the first failure doesn't turn later ones silent.
    Run(R"lua(
        list:SetUpdateFunction(function(i, item) write(item, i) return i < 9 end, false)
        list.Content.Transform:Child(0).Owner:DestroyNow()
        for _ = 1, 2 do assert(not pcall(list.UpdateItem, list, true)) end)lua");
}

TEST_F(ScrollViews, TakeTheirSettingsWithTheFirstSection)
{
    AddView("ScrollViewAutoWithSeparator", "", true);
    // The settings change after SetUpdateFunction but before the first section, and must still
    // count. One item to a line without spacing gives 0, 90 and 180; two to a line with 10 between
    // them would give 10, 110 and 110.
    Run(R"lua(
        list:SetUpdateFunction(function(head, i, item) write(item, i) end, true)
        list.mGroupItemCount, list.mSpacingVertical = 1, 0
        write(list:CreateSeparator(2), "S")
        list:UpdateItem())lua");
    EXPECT_EQ(Seen(), "S@0 0@90 1@180");
}

TEST_P(ScrollViewModels, SurviveTheirOwnEndAndThatOfTheScripts)
{
    const auto destroy = [](Object *aObject) { DestroyNow(aObject); };
    Lua().Globals().Set("destroy", Delegate<void(Object *)>(destroy));
    for (const char *part : {"list.Owner", "list.Content", "list"})
        for (const int calls : {1, 5, 45})
        {
            Open();
            SetData(std::vector<int>(40, 3));
            // The part is destroyed from inside a callback. `return true` then makes `write` leave
            // its item alone, as that may have gone along with the part.
            Run("calls = " + std::to_string(calls) + " meanwhile = function() destroy(" + part + ") return true end");
            // Either call may fail once its list is gone, so errors are caught. What matters is
            // that the frames after it still run.
            Run("pcall(update) pcall(list.SetContentPosition, list, way * 300)");
            Pass(0.1);
        }
    Open();
    SetData(std::vector<int>(40, 3));
    const std::string seen = Seen();
    // The rows have to follow the finger even when the scripts behind them are gone, so the drag
    // must change what is seen.
    Quillmark::Framework::LuaIntegration::LuaGlobalState::Instance().Destroy();
    Drag({200, 200}, {-150, 150});
    EXPECT_NE(Seen(), seen);
}

TEST_F(ScrollViews, TellWhatIsWrongAndGoOn)
{
    struct
    {
        // Seen is what the list still shows after the complaint in Line.
        const char *Class, *Fields, *Script, *Line, *Seen;
    } cases[] = {
        {"ScrollViewAuto", "",
         "list:SetUpdateFunction(function(i, item) write(item, i) return i < 2 or nothing.here end, true)",
         "ScrollViewAuto.SetUpdateFunction on \"List\", which ends the list here, at item 2", "0@10 1@10"},
        {"ScrollViewAuto", R"(, "mGroupItemCount": 0, "mSpacingVertical": -89.9999)",
         "list:SetUpdateFunction(function(i, item) write(item, i) return i < 2 end, true)", "takes no room", "1@10"},
        {"ScrollViewAutoWithRectItem", SIZES, "list:SetItemCount(-5) list:UpdateItem()",
         "SetItemCount on \"List\" got a count of -5", ""},
        {"ScrollViewAutoWithRectItem", SIZES,
         "list:SetItemCount(2) list:SetUpdateFunction(function(i, item) write(item, i) end, function() return 7 end)",
         "the index[0] return a invalid rect index[7].", "0@0 1@100"},
        {"ScrollViewAutoWithRectItem", SIZES, "list:SetContentPosition(0 / 0)",
         "SetContentPosition on \"List\" got no number", ""},
        {"ScrollViewAutoWithSubItem", HEADS,
         "list:SetUpdateFunction(function(i, item) write(item, i) end, function() return -3 end, function() end) "
         "list:SetItemCount(2)",
         "item 0 got a count of -3", "0@0 1@90"},
        {"ScrollViewAutoWithSubItem", "", "list:SetItemCount(2)", "The ScrollView must have templetes of its items !",
         "@5 @5"},
    };
    // `nothing` is nil, so item 2 raises an error and items 0 and 1 remain. A spacing of -89.9999
    // leaves a line of 90 just 0.0001 of room. There are two sizes, so 7 is no index, and the
    // items stand as if it had been 0. In Lua 0 / 0 is not a number but raises no error. A count
    // of -3 leaves the heads without sub items.
    for (const auto &[type, fields, script, line, seen] : cases)
    {
        // The expectations are made before AddView, since loading the fields may already write a
        // line, and they last until the script has run. One case alone sets mGroupItemCount, so
        // the second is made just for that.
        const ExpectedLine expected(line);
        const auto spacing =
            std::string(fields).find("mGroupItemCount") != std::string::npos
                ? std::make_unique<ExpectedLine>("mGroupItemCount on \"List\" got a count of 0, and takes 1")
                : nullptr;
        AddView(type, fields, std::string(type).ends_with("SubItem"));
        Run(script);
        EXPECT_EQ(Seen(), seen) << script;
        DestroyNow(&mView->Owner());
    }
}

TEST_F(ScrollViews, GiveBackTheItemThatWasThere)
{
    using namespace Quillmark::Framework::UI_v2;
    SceneObject *item = Add(R"({ "name": "Template", "rect": {} })");
    ItemPool pool(item, &mCanvas->Owner().MakeRect());
    SceneObject *first = pool.Get(7), *second = pool.Get(7);
    EXPECT_EQ(first->Name() + second->Name(), "Item_0Item_1");
    pool.Return(*first, 7);
    pool.Return(*second, 7); // goes to 8
    // Place 8 gives back the item that was moved there. When it is asked for again, the pool hands
    // out `first` from place 7 rather than make a third.
    EXPECT_EQ(pool.Get(8), second);
    EXPECT_EQ(pool.Get(8), first);
    pool.Clear();
    // Clear also starts the numbers in the names over.
    EXPECT_EQ(pool.Get(0)->Name(), "Item_0");

    LocationItemPool places(item, &mCanvas->Owner().MakeRect(), "Item-");
    SceneObject *near, *far, *found;
    constexpr float NEAR = 5, FAR = 5 + 429496.7296f; // 2^32 ten thousandths apart
    // True means that an item was made, false that a returned one is used again. Either way it
    // comes back through the second argument.
    EXPECT_TRUE(places.Get(NEAR, near));
    EXPECT_TRUE(places.Get(FAR, far));
    places.Return(*near, NEAR);
    places.Return(*far, FAR);
    // `near` was returned first, so getting `far` shows that the place decides and not the order.
    EXPECT_FALSE(places.Get(FAR, found));
    EXPECT_EQ(found, far);
    EXPECT_FALSE(places.Get(NEAR, found));
    EXPECT_TRUE(found == near && near->Active());
    // Two items are returned to the same place. The second is one too many and has to be destroyed
    // by the next frame, which the Ref shows.
    const Ref surplus = far;
    places.Return(*near, NEAR);
    places.Return(*far, NEAR);
    Frame::Run(0.02);
    EXPECT_FALSE(surplus);
}

TEST_F(ScrollViews, AddItemsOneByOne)
{
    const std::string type = "Quillmark.Framework.UI_v2.ScrollViewNormalGrid";
    const SceneObject *list = AddList(R"({ "name": "List", "components": [{ "type": ")" + type +
                                          R"(", "mContent": "@Content" }], "children": [
        { "name": "Content", "rect": {}, "components": [{ "type": "Engine.VerticalGroup" }], "children": [{ "name": "Item", "rect": {} }] }] })",
                                      type);
    // `fill` logs number and name, and `expect` empties the log, so each text covers one step.
    // Numbers count from 1 in the order of the items, while names stay with their objects. After
    // Item_0 is removed the others move up; the next AddItem brings it back as the last, at
    // sibling 3 behind the template at 0. When Item_1 removes itself during an update, the next
    // item becomes number 1 as well, and a Clear in the first callback ends the update there.
    Run(R"lua(
        local log, items, act = "", {}, nil
        local function fill(i, item)
            log = log .. i .. item.Name .. " "
            items[i] = item
            if act then act(i, item) end
        end
        local function expect(text)
            assert(log == text, log)
            log = ""
        end
        list:UpdateItem()
        expect("")
        for _ = 1, 3 do list:AddItem(fill) end
        expect("1Item_0 2Item_1 3Item_2 ")
        list:RemoveItem(items[1])
        list:UpdateItem()
        expect("1Item_1 2Item_2 ")
        list:AddItem(fill)
        expect("3Item_0 ")
        assert(items[3].Transform.SiblingIndex == 3)
        act = function(i, item) if item.Name == "Item_1" then list:RemoveItem(item) end end
        list:UpdateItem()
        expect("1Item_1 1Item_2 2Item_0 ")
        act = function() list:Clear() end
        list:UpdateItem()
        expect("1Item_2 "))lua");
    const ExpectedLine line("RemoveItem on \"List\" got what is no item of the list");
    Run("list:RemoveItem(list.Owner)");

    // The original has two items when it is copied. The copy must not take them for its own, so
    // after one AddItem a single child may be active, with the copied items and the template
    // hidden.
    Run("list:AddItem(function() end) list:AddItem(function() end)");
    const SceneObject *copy = SceneObject::Copy(*list);
    Lua().Globals().Set("list", copy->Get(*Class::Named(type)));
    Run("list:AddItem(function() end)");
    const std::vector<Transform *> &items = copy->Transform().Child(0)->Children();
    EXPECT_EQ(std::ranges::count(items, true, [](const Transform *aItem) { return aItem->Owner().Active(); }), 1);
}

TEST_F(ScrollViews, LeaveScriptsThePartsBelowTheirRows)
{
    // ObjPart names the Card inside the template. In each row it has to lead to that row's own
    // Card, or the three texts would all be written to the same label.
    const SceneObject *list = AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] }, "components": [
            { "type": "Quillmark.Framework.UI_v2.ScrollViewAuto", "Content": "@Content", "Viewport": "@" }],
        "children": [{ "name": "Content", "rect": {}, "children": [{ "name": "Row", "rect": { "SizeDelta": [90, 90] }, "children": [
            { "name": "Card", "rect": {}, "components": [{ "type": "Engine.Label" }, { "type": "Quillmark.UI.LuaPart",
              "luaParts": [{ "PartName": "text", "ObjPart": "@Content/Row/Card", "PartType": "Text" }] }] }] }] }] })",
                                      "Quillmark.Framework.UI_v2.ScrollViewAuto");
    Run(R"lua(
        list:SetUpdateFunction(function(index, row)
            row:GetBelow(Quillmark.UI.LuaPart):GetLuaTableParts().text.Text = index
            return index < 3
        end, true))lua");
    // The label seen in a row shows the text set through its part, so the table has reached the
    // right object. Items 0 and 1 share the first line.
    EXPECT_EQ(Look(*list->Get<ScrollRect>()), "0@10 1@10 2@110");
}
