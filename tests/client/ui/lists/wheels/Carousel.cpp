/*
 * Tests a scrolling row of captains by playing pointer, wheel and script events against it and
 * reading back what the slots show. The fixture builds the list from JSON and gives it a Lua
 * function that writes an item's index into its slot's label, so the state of the row can be read
 * from labels and positions. Look() turns that into one string to compare, and Log() tells which
 * callbacks ran since it was last asked. Where the row has to settle, a test lets time pass before
 * it compares.
 */
#include "tests/client/ui/lists/ListDesk.h"

#include "Ramp.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/lists/wheels/ScrollViewPile.h"
#include "engine/core/Time.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Label.h"
#include "tests/support/Console.h"

#include <algorithm>
#include <cmath>
#include <map>

using namespace Engine;
using Quillmark::Framework::UI_v2::ScrollViewPile;

namespace
{
/// Five captains in a row of 300 pixels: a large one of 100 in the middle, a small one on either side. A step is 80.
class Carousel : public ListDesk
{
protected:
    // aFields is pasted into the component's JSON right behind the last field, so it must be empty
    // or begin with a comma.
    explicit Carousel(const std::string &aFields = "")
    {
        SceneObject *object = AddList(
            R"({ "name": "Captains", "rect": { "Pivot": [0.5, 0], "AnchoredPosition": [0, -60], "SizeDelta": [300, 120] },
            "components": [{ "type": "TransparentGraphic" }, { "type": "UIButtonExtension" },
                { "type": "Quillmark.Framework.UI_v2.ScrollViewPile", "mViewport": "@", "mButton": "@",
                  "mItem": "@Item", "ItemAttachRate": 0.5, "MoveOneItemDis": 80, "AutoScrollSpeed": 800,
                  "GroupInfoList": [{ "Scale": 0.5, "ItemNum": 1, "Spacing": 10 },
                                    { "Scale": 1, "ItemNum": 1, "Order": 2 },
                                    { "Scale": 0.5, "ItemNum": 1, "Spacing": 10, "Order": 1 }])" +
                aFields + R"( }],
            "children": [{ "name": "Item", "rect": { "SizeDelta": [100, 100] },
                "components": [{ "type": "Engine.Image" }, { "type": "QuillButton" },
                    { "type": "Engine.Animation", "Clips": [] }],
                "children": [{ "name": "Name", "rect": {}, "components": [{ "type": "Engine.Label",
                    "IsTarget": false }] }] }] })",
            "Quillmark.Framework.UI_v2.ScrollViewPile");
        mList = object->Get<ScrollViewPile>();
        Run(R"lua(
            log, clicks = "", 0
            function fill(index, slot) slot:GetBelow(Engine.Label).Text = tostring(index) end
            list:SetUpdateFunc(fill, function() log = log .. "stop " end, function() log = log .. "end " end)
            list:UpdateItemInfo(5, 2))lua");
        Frame::Run(0.02);
    }

    struct Item
    {
        // Place is in pixels and grows towards later items. Scale at rest is 1 for the large slot
        // and 0.5 for its neighbours.
        float Place, Scale;
    };
    /// What the active slots show, and where along the row, from the middle of the screen.
    std::map<std::string, Item> Items() const
    {
        std::map<std::string, Item> items;
        for (Transform *child : mList->Transform().Children())
        {
            const auto *label = child->Owner().Active() ? child->Owner().GetBelow<Label>() : nullptr;
            if (!label) continue;
            // The middle of the screen is at 200. Heights grow upwards, so a column subtracts the
            // other way round and a later item has the larger place there too. Of two slots with
            // the same text the first is kept, and two are accepted only in a loop.
            const bool isNew = items
                                   .emplace(label->Text(), Item{mList->mHorizontal ? child->Position().x - 200
                                                                                   : 200 - child->Position().y,
                                                                child->LocalScale().x})
                                   .second;
            EXPECT_TRUE(isNew || mList->Loop) << label->Text() << " is there twice";
        }
        return items;
    }
    /// "1@-75 2@0 3@75": those in view.
    std::string Look() const
    {
        std::vector<std::pair<long, std::string>> seen;
        // Slots 100 pixels or more from the middle are dropped. Half pixels round away from zero,
        // so a row half a step on, with slots at -37.5 and 37.5, reads as -38 and 38.
        for (const auto &[text, item] : Items())
            if (std::abs(item.Place) < 100) seen.emplace_back(std::lround(item.Place), text);
        // Sorting by place is needed because the map is ordered by text, which would put item 12
        // before item 3.
        std::ranges::sort(seen);
        std::string look;
        for (const auto &[place, text] : seen) look += (look.empty() ? "" : " ") + text + "@" + std::to_string(place);
        return look;
    }
    static std::string Log()
    {
        const auto log = Lua().Globals().Get<std::string>("log");
        Run("log = ''");
        return log;
    }

    ScrollViewPile *mList;
};

class CarouselColumn : public Carousel
{
protected:
    CarouselColumn() : Carousel(R"(, "mHorizontal": false)") {}
};
}

TEST_F(Carousel, StaysWhileSomethingIsDraggedOutOfIt)
{
    Run(R"lua(
        for _, button in ipairs(list.Owner:GetAllBelow(QuillButton)) do
            local owner = button.Owner
            button:DestroyNow()
            owner:Add(UIButtonExtension)
            owner:Add(UIButtonDragable).IsDragSelf = true
        end)lua");
    Press({200, 200}, 0);
    Pass(0.3);
    // That is 80 pixels, a whole step: had the row taken this drag for its own, item 3 would be in
    // the middle.
    for (const float x : {195, 150, 120}) MoveTo({x, 200}, 0);
    EXPECT_EQ(Look(), "1@-75 2@0 3@75") << "without a camera, what is dragged stays too";
    Release({120, 200}, 0);
    Pass(0.5);
    EXPECT_EQ(Look(), "1@-75 2@0 3@75");
}

TEST_F(Carousel, GlidesFromSlotToSlot)
{
    EXPECT_EQ(Look(), "1@-75 2@0 3@75");
    Press({200, 200}, 0);
    auto before = Items();
    for (int i = 1; i <= 60; ++i) // over two groups' borders and back, four pixels a frame
    {
        MoveTo({200 - 4 * float(i <= 40 ? i : 80 - i), 200}, 0);
        const auto now = Items();
        for (const auto &[text, item] : now)
        {
            if (!before.contains(text)) continue;
            // From the middle to the side a slot takes 20 frames for 75 pixels and half its scale,
            // which is 3.75 pixels and 0.025 a frame. A jump at a group's border would exceed
            // these limits.
            EXPECT_LT(std::abs(item.Place - before[text].Place), 4.1f) << text << " in frame " << i;
            EXPECT_LT(std::abs(item.Scale - before[text].Scale), 0.03f) << text << " in frame " << i;
        }
        // A slot has full size only when a step is complete, at every 20th frame. In between, one
        // shrinks while the next grows, and the count is 0.
        EXPECT_EQ(std::ranges::count_if(now, [](const auto &aItem) { return aItem.second.Scale > 0.99f; }),
                  i % 20 == 0);
        before = now;
    }
    EXPECT_EQ(Look(), "2@-75 3@0 4@75");
    Release({120, 200}, 0);
    EXPECT_EQ(Log(), "stop ");
}

TEST_F(Carousel, SettlesWhereverAPointerLetsItGo)
{
    Run(R"lua(
        for _, child in ipairs(list.Transform.Children) do
            local button = child.Owner:Get(QuillButton)
            if button then button.onClick:Add(function() clicks = clicks + 1 end) end
        end)lua");
    using enum PointerChange::EKind;
    const auto frame = [](std::initializer_list<PointerChange> aChanges)
    {
        for (const PointerChange &change : aChanges) Input::Tell(change);
        Frame::Run(0.02);
    };
    SceneObject &object = mList->Owner();
    const struct
    {
        const char *What;
        std::function<void(int32_t aPointer)> Act;
        int32_t Shown, Clicks;
    } cases[] = {
        {"a tap",
         [&](int32_t i) {
             Press({200, 200}, i), Release({202, 200}, i);
         },
         20, 1},
        {"less than half a step",
         [&](int32_t i) {
             Press({200, 200}, i), MoveTo({161, 200}, i), Release({161, 200}, i);
         },
         20, 0},
        {"half a step",
         [&](int32_t i) {
             Press({200, 200}, i), MoveTo({160, 200}, i), Release({160, 200}, i);
         },
         21, 0},
        {"the other way",
         [&](int32_t i) {
             Press({200, 200}, i), MoveTo({250, 200}, i), Release({250, 200}, i);
         },
         19, 0},
        {"a flick in two frames",
         [&](int32_t i)
         {
             frame({{PRESSED, i, {340, 200}}, {MOVED, i, {300, 200}}});
             frame({{MOVED, i, {150, 200}}, {RELEASED, i, {100, 200}}});
         },
         23, 0},
        {"a flick in one",
         [&](int32_t i) {
             frame({{PRESSED, i, {340, 200}}, {MOVED, i, {200, 200}}, {RELEASED, i, {100, 200}}});
         },
         23, 0},
        {"out of the area",
         [&](int32_t i)
         {
             // The 50 pixels within the row take it past half a step. The way back to 350 is made
             // at height 390, outside the row, and must not count, or the row would end before
             // item 20.
             Press({200, 200}, i), MoveTo({150, 200}, i), MoveTo({150, 390}, i);
             MoveTo({350, 390}, i), Release({350, 390}, i);
         },
         21, 0},
        {"taken away",
         [&](int32_t i) {
             Press({200, 200}, i), MoveTo({150, 200}, i), frame({{LOST, i, {150, 200}}});
         },
         21, 0},
        {"switched off",
         [&](int32_t i)
         {
             Press({200, 200}, i), MoveTo({150, 200}, i);
             object.SetActive(false);
             Release({150, 200}, i);
             object.SetActive(true);
         },
         21, 0},
        {"another finger beside it",
         [&](int32_t i)
         {
             // Finger 0 stands in for the mouse, pointer -1. It drags 90 pixels, a step and an
             // eighth. Pointer 5 starts outside the row and pointer 7 comes second, and neither
             // may add to that.
             const int32_t finger = std::max(i, 0);
             Press({390, 390}, 5), Press({200, 200}, finger), Press({250, 200}, 7), MoveTo({100, 390}, 5);
             MoveTo({110, 200}, finger), Release({250, 200}, 7), Release({110, 200}, finger), Release({100, 390}, 5);
         },
         21, 0},
        {"a touch elsewhere later",
         [&](int32_t i) {
             Press({390, 390}, i), MoveTo({200, 390}, i), Release({200, 390}, i);
         },
         20, 0},
    };
    for (const auto &[pointer, speed] : {std::pair(-1, 0.f), {0, 0.1f}, {0, 10.f}}) // the mouse comes before fingers do
        for (const auto &[what, act, shown, clicks] : cases)
        {
            SCOPED_TRACE(std::string(what) + " by pointer " + std::to_string(pointer));
            // Settling must not depend on the game's speed: the half second below has to be enough
            // even with time at a standstill.
            Time::Scale = speed;
            // Starting each case from item 20 of 50 keeps the row far from both ends, which could
            // otherwise hide a wrong step.
            Run("clicks = 0 list:UpdateItemInfo(50, 20)");
            act(pointer);
            Pass(0.5);
            EXPECT_EQ(Look(), std::to_string(shown - 1) + "@-75 " + std::to_string(shown) + "@0 " +
                                  std::to_string(shown + 1) + "@75");
            EXPECT_EQ(Lua().Globals().Get<int32_t>("clicks"), clicks);
        }
}

TEST_F(Carousel, StopsAtItsEnds)
{
    Press({100, 200});
    MoveTo({340, 200}); // three steps back, of two that there are
    EXPECT_EQ(Look(), "0@0 1@75");
    MoveTo({300, 200}); // and it follows the way back at once
    // The row doesn't save up the pull beyond its end: 40 pixels back from 340 are half a step
    // from item 0. Otherwise the finger would first have to undo the third step.
    EXPECT_EQ(Look(), "0@-38 1@38");
    Release({300, 200});
    Pass(0.5);
    EXPECT_EQ(Look(), "0@-75 1@0 2@75");
    Run("list:ScrollTo(4)");
    Pass(0.5);
    EXPECT_EQ(Look(), "3@-75 4@0");
    // The release gives the stop, and its glide the first end. ScrollTo adds an end but no stop.
    EXPECT_EQ(Log(), "stop end end ");
    MoveTo({200, 200});
    for (const float turns : {1.f, 1.f, 0.5f, -9.f, 0.5f, 1.f}) Input::TurnWheel({0, turns}), Frame::Run(0.02);
    Pass(0.5);
    EXPECT_EQ(Look(), "2@-75 3@0 4@75");
    EXPECT_EQ(Log(), "end ");
    Run("list:ScrollTo(1)");
    Frame::Run(3); // a slow frame
    EXPECT_EQ(Look(), "0@-75 1@0 2@75");
    EXPECT_EQ(Log(), "end ");
}

TEST_F(Carousel, FadesInOneSlotAfterTheOther)
{
    const std::vector<Ref<AnimationClip>> clips{Ramp("item_fadein", "Name", "LocalScale.x", 0, 1, 0.2f),
                                                Ramp("item_init", "Name", "LocalScale.x", 0, 0, 0)};
    for (const auto &clip : clips) Keep(clip.Get());
    for (auto *animation : mList->Owner().GetAllBelow<Animation>(true)) animation->Clips = clips;
    const auto look = [&] // how much is there of each, in tenths
    {
        std::string widths;
        for (const auto &[text, item] : Items())
            for (const auto *label : mList->Owner().GetAllBelow<Label>())
                if (label->Text() == text)
                    widths += std::to_string(std::lround(label->Transform().LocalScale().x * 10)) + " ";
        return widths;
    };
    mList->FadeInFromMiddle = true;
    Run("list:UpdateItemInfo(5, 2, true)");
    EXPECT_EQ(look(), "10 0 0 0 10 "); // those beyond the ends don't matter
    Press({200, 200});
    std::string all;
    for (int i = 0; i < 4; ++i)
    {
        Pass(0.1);
        MoveTo({200 - float(i) * 40, 200});
        all += look() + "/ ";
    }
    // The middle starts first, then item 1, then item 3, each some 0.1 seconds behind the one
    // before: at the first look they are at 7, 2 and 0 tenths.
    EXPECT_EQ(all, "10 2 7 0 10 / 10 8 10 2 10 / 10 10 10 8 10 / 10 10 10 10 10 / ");
    EXPECT_EQ(Look(), "2@-38 3@38"); // of the finger's way, only the last part counted

    // An update without the fade breaks off the one just begun: the names are whole at once, and
    // input is not left locked.
    Run("list:UpdateItemInfo(5, 2, true) list:UpdateItemInfo(5, 2)");
    EXPECT_EQ(look(), "10 10 10 10 10 ");
    EXPECT_FALSE(mList->LockInput);
}

TEST_F(CarouselColumn, RunsDownFromTheTop)
{
    // The area is 120 high, so its upper edge is at -60. Item 1, 50 high, has its middle at -60 +
    // 25 = -35, and item 2, 100 high, at -60 + 50 + 50 = 40.
    EXPECT_EQ(Look(), "0@-95 1@-35 2@40"); // the first one waits beyond the end
    Press({200, 200});
    MoveTo({200, 240}); // on, by half a step
    // Item 1 has gone half of its 60 pixels up, and item 2 half of its 75, from 40 to 2.5, which
    // rounds to 3. Item 0 already has the last place and stays.
    EXPECT_EQ(Look(), "0@-95 1@-65 2@3 3@78");
    Release({200, 240});
    Pass(0.5);
    EXPECT_EQ(Look(), "1@-95 2@-35 3@40");
}

TEST_F(Carousel, ShowsTheOthersWhereOneCantBeFilled)
{
    const ExpectedLine line("filling item 1: ");
    Run(R"lua(
        list:SetUpdateFunc(function(index, slot)
            if index == 1 then error("no portrait") end
            fill(index + 10, slot)
        end)
        list:UpdateItemInfo(5, 2))lua");
    // The error comes before the label of item 1 is written, so it still has the 1 from the
    // fixture's filling. Its slot stays in place, and items 2 and 3 are filled all the same.
    EXPECT_EQ(Look(), "1@-75 12@0 13@75");
}

TEST_F(Carousel, GoesWhereTheClickOnASlotSendsIt)
{
    Run(R"lua(
        for _, child in ipairs(list.Transform.Children) do
            local button = child.Owner:Get(QuillButton)
            if button then button.onClick:Add(function() list:ScrollTo(list:FindIndex(child.Owner)) end) end
        end)lua");
    // Item 3 stands 75 from the middle, at pixel 275. The update between press and release must
    // leave that press alone, or no click would come.
    Press({275, 200}, 0);
    Run("list:UpdateItemInfo(5, 2)"); // news of the same captains
    Release({277, 200}, 0);           // fingers are never quite still
    Pass(0.5);
    EXPECT_EQ(Look(), "2@-75 3@0 4@75");
    const auto tap = [](PointerChange::EKind aKind) { Input::Tell({aKind, 0, {275, 200}}); };
    tap(PointerChange::EKind::PRESSED), tap(PointerChange::EKind::RELEASED); // within one frame
    Pass(0.5);
    EXPECT_EQ(Look(), "3@-75 4@0");
    for (const auto &[kind, way] :
         {std::pair(PointerChange::EKind::PRESSED, 0.f), {PointerChange::EKind::RELEASED, 3.f}})
        Input::Tell({kind, 0, {200 + way, 200}}); // on the one that is there
    Pass(0.5);
    EXPECT_EQ(Look(), "3@-75 4@0");
    Run("list:SetShowIndex(3)");
    Press({275, 200}, 0); // the next hold is its own again
    MoveTo({225, 200}, 0);
    Release({225, 200}, 0);
    Pass(0.5);
    EXPECT_EQ(Look(), "3@-75 4@0");
}

TEST_F(Carousel, GoesRoundInALoop)
{
    mList->Loop = true;
    Run("list:UpdateItemInfo(7, 0) list:ScrollTo(2)");
    EXPECT_EQ(Look(), "6@-75 0@0 1@75");
    Press({340, 200});
    MoveTo({60, 200}); // three steps and a half
    Release({60, 200});
    Pass(0.5);
    // The 280 pixels are 3.5 steps from item 0, and a loop doesn't settle on a whole one.
    EXPECT_EQ(Look(), "3@-38 4@38"); // where it was left
    Run(R"lua(
        assert(list:GetCurShowIndex() == 3 and list:GetRealItemIndex(-1) == 6)
        for _, child in ipairs(list.Transform.Children) do
            local label = child.Owner.Active and child.Owner:GetBelow(Engine.Label)
            if label then assert(label.Text == tostring(list:FindIndex(child.Owner))) end
        end)lua");
}

TEST_F(Carousel, TakesWhateverScriptsDo)
{
    {
        const ExpectedLine line("there is no item 9 among 5"), count("-4 items count as none");
        Run(R"lua(
            list:ScrollTo(9)
            list:UpdateItemInfo(-4, 0)
            list:UpdateItemInfo(0, 0)
            list:ScrollTo(0) list:SetShowIndex(0)
            assert(list:GetRealItemIndex(7) == -1 and list:FindIndex(nil) == -1 and list:FindIndex(list.Owner) == -1)
            assert(list:GetGroupInfo(7).Scale == 0 and list:GetGroupInfo(-1).ItemNum == 0)
            assert(list:GetGroupInfo(1).Order == 2 and list:GetGroupInfoNum() == 3 and list:Clean()))lua");
        EXPECT_EQ(Look(), "");
    }
    {
        const ExpectedLine line("Update Func is null!");
        Run("list:SetUpdateFunc(nil) list:UpdateItemInfo(5, 2)");
    }
    {
        // Two groups have no middle one, so the list reports it and its index stays 0.
        const ExpectedLine line("Group num must be odd! GroupNum: 2");
        Run(R"lua(
            local bare = Engine.SceneObject("Bare"):Add(Quillmark.Framework.UI_v2.ScrollViewPile)
            bare.mViewport, bare.mItem = list.mViewport, list.mItem
            local GroupInfo = Quillmark.Framework.UI_v2.ScrollViewPile.GroupInfo
            bare.GroupInfoList = { GroupInfo(), GroupInfo() }
            bare:UpdateItemInfo(5, 2)
            assert(bare:GetCurShowIndex() == 0))lua");
    }

    // Groups count as they were when the slots were made, also when the view changes.
    Run("list.GroupInfoList = {} list:SetUpdateFunc(fill) list:UpdateItemInfo(5, 2)");
    mList->mViewport->SetSizeDelta({320, 160});
    Frame::Run(0.02);
    EXPECT_EQ(Look(), "1@-75 2@0 3@75");

    // News of the items don't disturb whoever moves them.
    Run("list:SetUpdateFunc(fill) list:UpdateItemInfo(5, 2)");
    Press({200, 200});
    MoveTo({180, 200});
    Run("list:UpdateItemInfo(6, 2)");
    // 20 pixels are a quarter of a step: item 1 is 15 of its 60 pixels on, item 2 18.75 of its 75.
    // The longer list must keep that offset.
    EXPECT_EQ(Look(), "1@-90 2@-19 3@56");
    Release({180, 200});
    Pass(0.5);
    // Nor do they let anybody go on to an item that is gone.
    Press({200, 200});
    MoveTo({150, 200});
    Run("list:UpdateItemInfo(3, 2)");
    Release({150, 200});
    Pass(0.5);
    EXPECT_EQ(Look(), "1@-75 2@0");

    // From inside its own callbacks: what comes last holds.
    Run(R"lua(
        list:SetUpdateFunc(function(index, slot)
            if index == 2 and not again then again = true list:UpdateItemInfo(9, 6) end
            fill(index, slot)
        end, function() list:ScrollTo(8) end, function() list:SetShowIndex(4) end)
        list:UpdateItemInfo(5, 2))lua");
    // The update that fill makes at item 2 runs inside the first one, and its 9 items around 6
    // must survive the rest of the outer call. The flag keeps it from repeating.
    EXPECT_EQ(Look(), "5@-75 6@0 7@75");
    Press({200, 200});
    MoveTo({120, 200});
    Release({120, 200});
    Pass(0.5);
    // The drag leads to 7, the stop callback sends the row on to 8, and the end callback jumps to
    // 4, which comes last.
    EXPECT_EQ(Look(), "3@-75 4@0 5@75");

    // Without a length of its own, a step is as long as the item's way, here with two pixels for each unit.
    Run("list.MoveOneItemDis = 0 list.AutoReset = false list:SetUpdateFunc(fill)");
    mCanvas->Owner().Add<CanvasScaler>()->Reference = {200, 200};
    Frame::Run(0.02);
    Press({200, 200});
    MoveTo({140, 200});
    // Item 5 starts 75 units away, which is 150 pixels, so 60 pixels of way leave it at 90.
    EXPECT_EQ(Look(), "4@-60 5@90");
    MoveTo({50, 200});
    Release({50, 200});
    EXPECT_EQ(Look(), "5@0");

    // The list is destroyed while it is filling its slots, first by Destroy, then by DestroyNow.
    // mList may not be read afterwards.
    Run("list:SetUpdateFunc(function() Engine.Object.Destroy(list.Owner) end) list:UpdateItemInfo(5, 2)");
    Run("list:SetUpdateFunc(function() Engine.Object.DestroyNow(list.Owner) end) list:UpdateItemInfo(5, 2)");
    Frame::Run(0.02);
}

TEST_F(Carousel, OutlivesItsScripts)
{
    Press({200, 200});
    MoveTo({140, 200});
    // From here the list must finish the drag without scripts. Item 4 got its label before, so
    // Look() can still tell where the row is.
    Quillmark::Framework::LuaIntegration::LuaGlobalState::Instance().Destroy();
    MoveTo({100, 200});
    Release({100, 200});
    Pass(0.5);
    EXPECT_EQ(Look(), "2@-75 3@0 4@75");
}
