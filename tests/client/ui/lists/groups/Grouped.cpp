/*
 * Tests a scroll list made of groups whose items are laid out in one of four styles, from placing
 * and scrolling to entrances, fading at the edges and bad calls. A test opens groups, acts on the
 * list through Lua snippets or a simulated finger, and compares the items in view with a literal
 * text or with a vector of Group that it keeps in step. The texts read group.item@offset, measured
 * from the edge of the view. Lua globals such as infos, filled and lengths carry state from one
 * snippet to the next. Many literal offsets rest on the same few measures of the template, so
 * changing one of these moves them together.
 */
#include "GroupedDesk.h"

#include "engine/animation/Animation.h"
#include "engine/ui/ContentFitter.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineGroup.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class GroupedList : public GroupedDesk
{
protected:
    static constexpr const char *CLASS = "Quillmark.Framework.UI.LayoutScrollRect";

    /// Rows of the second style come up within 0.2 s, from nothing.
    void AddEntrances(const ScrollRect &aList)
    {
        // The animation is added to the pattern item, so this has to be called before Refit makes
        // copies of it.
        auto *animation = aList.Content->Transform().Find("Rows/Item")->Owner().Add<Animation>();
        animation->PlaysAtStart = false;
        // Both curves begin at 0 and end at 1 - from. The first clip thus brings the alpha up to 1
        // within 0.2 s, and the second holds it at 0 for 0.01 s.
        for (const auto &[name, from, end] :
             {std::tuple("item_fadein_1", 0.0f, 0.2f), {"item_fade_reset_1", 1.0f, 0.01f}})
        {
            auto *clip = New<AnimationClip>();
            clip->SetName(name);
            clip->Tracks.push_back({.Path = "",
                                    .Type = &ClassOf<Image>(),
                                    .Member = "Color.a",
                                    .Curve = AnimationCurve::Linear(0, name[10] == 'i' ? from : 0, end, 1 - from),
                                    .Steps = {}});
            animation->Clips.push_back(clip);
            // Kept here as well, so that the destructor can find the clips again.
            mClips.push_back(clip);
        }
    }
    /// How solid the rows in view are.
    static std::string Alphas(const ScrollRect &aList)
    {
        // Alphas are written in tenths, so 0.42 gives "4 ", in the order of the groups and of the
        // items in them. Every active item needs an Image, as the result of Get is used without a
        // test.
        std::string alphas;
        for (const Transform *group : aList.Content->Transform().Children())
            for (const Transform *item : group->Children())
                if (item->Owner().IsActiveInScene())
                    alphas += std::to_string(std::lround(item->Owner().Get<Image>()->Color().a * 10)) + " ";
        return alphas;
    }

    // Runs before the destructor of GroupedDesk, as derived destructors do.
    ~GroupedList() override
    {
        for (const Ref<AnimationClip> &clip : mClips) DestroyNow(clip);
    }

private:
    std::vector<Ref<AnimationClip>> mClips;
};
}

TEST_F(GroupedList, ShowsGroupsOneAfterTheOther)
{
    const ScrollRect &list = AddGrouped(CLASS);
    // An empty group and a folded one take no room, and no spacing either.
    Open("{0, 1}, {1, 2}, {1, 0}, {0, 1, true}, {2, 6}, {1, 50}");
    // The title takes 40 and groups are 20 apart, so group 1 begins at 60 and, with a padding of
    // 5, its first row at 65. Rows are 100 long and 10 apart: 1.1 is at 175 and ends at 275, and 5
    // of padding and 20 between the groups lead to 300. Style 2 puts four items in a line, and its
    // lines are 54 apart. Groups 2 and 3 add nothing, yet they keep their numbers.
    EXPECT_EQ(Look(list), "0.0@0 1.0@65 1.1@175 4.0@300 4.1@300 4.2@300 4.3@300 4.4@354 4.5@354");
    // The look before any frame has run must already be the final one.
    Frame::Run(0.02);
    EXPECT_EQ(Look(list), "0.0@0 1.0@65 1.1@175 4.0@300 4.1@300 4.2@300 4.3@300 4.4@354 4.5@354");
}

TEST_F(GroupedList, ShowsWhatIsInViewHoweverItMoves)
{
    for (const bool isVertical : {true, false})
    {
        const ScrollRect &list = AddGrouped(CLASS, isVertical);
        // The scripts below count groups from 0, but infos is a Lua table that begins at 1, so
        // infos[6] is group 5. Jumps to an item are made only while its group isn't folded, and
        // the count is changed for group 8, the last one.
        const std::vector<Group> groups = {{0, 1},  {1, 30},      {0, 1}, {2, 61}, {1, 0},
                                           {3, 40}, {0, 1, true}, {2, 3}, {1, 9}};
        Open(groups);
        Wander(list, groups, isVertical,
               {"list.NormalizedPosition = Engine.Vector2(any(11) / 10, any(11) / 10)",
                "if not infos[6].Fold then list:ScrollTo(5, any(40), 0, 0) end", "list:ScrollTarget(any(6000), 0.3)",
                "if not infos[4].Fold then list:SnapTo(3, any(61), 0) end",
                "if not infos[6].Fold then list:SnapTo(5, any(40), any(2) / 10) end",
                "list:SetUpdateItemSizeFunction(any(2) == 0 and function(_, item) return lengths[item] end or nil)",
                "list:ScrollToEnd(0)", "list:ScrollToBegin(0)",
                "list:Refresh(false, false, nil, nil, 5, any(40), true)", "list:RefreshGroupCount(8, any(20))",
                "list:Fold(any(9), any(2) == 1)"});
        DestroyNow(&list.Owner());
    }
}

TEST_F(GroupedList, MovesWithTheFingerHoweverFast)
{
    const ScrollRect &list = AddGrouped(CLASS);
    const std::vector<Group> groups = {{1, 3}, {3, 200}, {1, 100}};
    // Item 100 of the 200 in the middle group leaves a long way in both directions.
    Open(groups, 1, 100);
    ExpectToFollowTheFinger(list, groups);
}

TEST_F(GroupedList, CostsWhatIsInViewHoweverManyRowsThereAre)
{
    const ScrollRect &list = AddGrouped(CLASS);
    // filled is emptied before the script runs, so aMost limits the fills of this one step. The
    // number of living objects is limited too, however long the list is.
    const auto expectFilled = [&](const std::string &aScript, const std::string &aLook, int aMost)
    {
        Run("filled = {} " + aScript);
        EXPECT_EQ(Look(list), aLook) << aScript;
        Run("assert(#filled <= " + std::to_string(aMost) + ", #filled)");
        EXPECT_LE(CountAlive(list), 12);
    };
    Open("{1, 100000}", 0, 99'999);
    // The last row begins at 295 and ends at 395; the padding of 5 brings the end of the list to
    // 400, the edge of the view.
    const std::string end = "0.99996@-35 0.99997@75 0.99998@185 0.99999@295";
    // With no script this shows that looking by itself fills nothing.
    expectFilled("", end, 0);
    expectFilled("list:ScrollToBegin(0)", "0.0@5 0.1@115 0.2@225 0.3@335", 4);
    expectFilled("list:ScrollTo(0, 50000, 0, 0)", "0.50000@0 0.50001@110 0.50002@220 0.50003@330", 4);
    // Positions are fractions: 0 is the end of the list and 1 its beginning.
    Run("list.VerticalPosition = 0"); // as a scroll bar does
    Frame::Run(0.02);
    EXPECT_EQ(Look(list), end);
    Run("assert(made <= 8, made)"); // the same objects again and again

    // Here the groups are many rather than the rows, so finding the ones in view must not depend
    // on long groups.
    std::string many;
    for (int i = 0; i < 5000; ++i) many += "{0, 1},";
    Open(many);
    expectFilled("", "0.0@0 1.0@60 2.0@120 3.0@180 4.0@240 5.0@300 6.0@360", 0);
    // Titles are 60 apart, and the last goes from 360 to 400, so exactly seven are in view and
    // need filling.
    expectFilled("list:ScrollToEnd(0)", "4993.0@0 4994.0@60 4995.0@120 4996.0@180 4997.0@240 4998.0@300 4999.0@360", 7);
}

TEST_F(GroupedList, OutlivesAnyNumber)
{
    for (const char *type : {CLASS, "Quillmark.Framework.UI.LayoutBidirectionScrollRect"})
        for (const int style : {1, 3})
        {
            ScrollRect &list = AddGrouped(type);
            Open(std::vector<Group>{{style, 5000}});
            ExpectToOutliveAnyNumber(list);
            DestroyNow(&list.Owner());
        }
    const ScrollRect &list = AddGrouped(CLASS);
    // With a spacing far below zero each further row lies before the last one, so the view never
    // gets full. The limit of 1000 shows that the list gives up long before it has made all 5000.
    for (const Transform *group : list.Content->Transform().Children())
        if (auto *line = group->Owner().Get<VerticalGroup>()) line->SetSpacing(-1e30f);
    Open("{1, 5000}");
    EXPECT_LT(CountAlive(list), 1000);
}

TEST_F(GroupedList, ChangesInItsPlace)
{
    const ScrollRect &list = AddGrouped(CLASS);
    std::vector<Group> groups = {{0, 1}, {1, 2}, {2, 3}};
    Open(groups);
    // groups is captured by reference and compared right after the script, so each caller changes
    // the model first.
    const auto expect = [&](const std::string &aScript)
    {
        Run(aScript);
        Check(list, groups);
    };
    EXPECT_EQ(list.Movement, ScrollRect::EMovement::CLAMPED); // all is in view
    SceneObject *copy = SceneObject::Copy(list.Owner());
    EXPECT_EQ(copy->Get<ScrollRect>()->Movement, ScrollRect::EMovement::ELASTIC) << "which it isn't yet in a copy";
    DestroyNow(copy);
    groups[2].Count = 45;
    expect("list:RefreshGroupCount(2, 45)"); // also completes the line
    EXPECT_EQ(list.Movement, ScrollRect::EMovement::ELASTIC);
    // The model keeps its 2 rows for group 1, since the call has to be without effect.
    expect("list:RefreshGroupCount(1, 9)"); // others than the last don't change
    groups[1].IsFolded = true;
    expect("list:Fold(1, true)");
    Run("assert(list:GetShowItemCount(1) == 0)");
    groups[1].IsFolded = false;
    // Groups 77 and -1 don't exist, and folding them has to change nothing.
    expect("list:Fold(1, false) list:Fold(77, true) list:Fold(-1, true)");
    // The model isn't changed here: the title begins at 0, above the offset of 100, so the call
    // has to leave it unfolded. The next step goes back to the beginning, where a missing title
    // would show.
    expect("list:ScrollTarget(100, 0) list:Fold(0, true)"); // begins above the view
    groups[2].Count = 0;
    expect("list:ScrollToBegin(0) list:RefreshGroupCount(2, 0)");
    groups[2].Count = 2;
    // Growing again from 0 has to work in place as well, when the group has no item left to go on
    // from.
    expect("list:RefreshGroupCount(2, 2)");

    groups = {{1, 50}, {1, 3}};
    Open(groups);
    groups[1].Count = 5;
    // The 50 rows of group 0 are 5 + 5000 + 490 + 5 = 5500 long, so the last group is far out of
    // view when its count changes.
    expect("list:RefreshGroupCount(1, 5) list:ScrollToEnd(0)"); // from far away
    EXPECT_EQ(Seen(list).back().Text, "1.4");
    groups = {{0, 1}, {1, 2}, {2, 2}};
    Open(groups);

    // A group below 0 is taken as the first, which has one item and gives "0.0". Item 99 doesn't
    // exist and fills nothing, so only "1.1" follows. The 32 are eight lines of four: seven lines,
    // 54 apart, cover 378 of the 400 units, and an eighth is needed.
    Run(R"lua(
        filled = {}
        list:UpdateGroupItemList(-3)
        list:UpdateSingleItem(1, 1)
        list:UpdateSingleItem(1, 99)
        assert(table.concat(filled, " ") == "0.0 1.1", table.concat(filled, " "))
        assert(list:GetMaxItemShowNum(2) == 32 and list:CheckItemShow(2, 1) and not list:CheckItemShow(2, 9)))lua");
}

TEST_F(GroupedList, FollowsItemsThatChangeTheirLength)
{
    const ScrollRect &list = AddGrouped(CLASS);
    Open("{3, 40}");
    EXPECT_EQ(Look(list), "0.0@0 0.1@70 0.2@140 0.3@210 0.4@280 0.5@350");
    Run("lengths[1] = 110 list:UpdateSingleItem(0, 1)");
    Frame::Run(0.02);
    // Row 1 has grown from 60 to 110, so row 2 moves from 140 to 190. Row 5 would begin at 400,
    // the edge of the view, and is no longer seen.
    EXPECT_EQ(Look(list), "0.0@0 0.1@70 0.2@190 0.3@260 0.4@330");

    // Those on the way are measured by being filled, or by what a script says.
    Run(R"lua(
        for id = 0, 39 do lengths[id] = 100 end
        filled = {}
        list:ScrollTo(0, 20, 0, 0)
        assert(#filled >= 15 and #filled < 25, #filled))lua");
    // Rows of 100 with 10 between them are 110 apart. The 20 rows on the way and the 4 in view
    // make 24 fills at most, which is why the limit is 25.
    EXPECT_EQ(Look(list), "0.20@0 0.21@110 0.22@220 0.23@330");
    Open("{3, 40}");
    // With a function that tells the lengths, the rows on the way need no fill, and only the four
    // in view are left.
    Run(R"lua(
        filled = {}
        list:SetUpdateItemSizeFunction(function(group, id) return 100 end)
        list:ScrollTo(0, 20, 0, 0)
        assert(#filled == 4, #filled))lua");
    EXPECT_EQ(Look(list), "0.20@0 0.21@110 0.22@220 0.23@330");
}

TEST_F(GroupedList, ShowsWhatIsInViewWhenItHasMeasuredRowsAboveIt)
{
    const ScrollRect &list = AddGrouped(CLASS);
    const std::vector<Group> groups = {{3, 60}, {3, 60}};
    // Eight cases: rows measured by being filled or by a function, the list brought to its end or
    // opened at an item near it, and a snap at once or within 0.1 s. The look is compared right
    // after the snap and again after 0.2 s, when the slower one is over.
    for (const char *measure : {"nil", "function(_, item) return lengths[item] end"})
        for (const char *open : {"list:ScrollToEnd(0)", "list:Refresh(false, false, nil, nil, 1, 58, true)"})
            for (const char *seconds : {"0", "0.1"})
            {
                SCOPED_TRACE(std::string(measure) + ", " + open + ", " + seconds);
                Open(groups);
                Run(std::string("list:SetUpdateItemSizeFunction(") + measure + ") " + open);
                Frame::Run(0.02);
                Run(std::string("list:SnapTo(1, 58, ") + seconds + ")");
                Check(list, groups);
                Pass(0.2);
                Check(list, groups);
                Run("assert(list:CheckItemShow(1, 58))");
            }
}

TEST_F(GroupedList, StaysWhereItWasSentLast)
{
    const ScrollRect &list = AddGrouped(CLASS);
    Open("{1, 100}");
    for (const char *send :
         {"list:Refresh(false, false, nil, nil, 0, 0, true)", "list:ScrollToBegin(0)", "list.VerticalPosition = 1"})
        for (const double way : {0.0, 0.2}) // seconds
        {
            Run("list:ScrollTo(0, 50, 0.5, 0)");
            Pass(way);
            Run(send);
            // One second is longer than the whole ride, so a ride that wasn't given up would have
            // carried the list back to item 50 by then.
            Pass(1);
            EXPECT_EQ(Look(list), "0.0@5 0.1@115 0.2@225 0.3@335") << send << " after " << way;
        }
}

TEST_F(GroupedList, FollowsAnotherAndLeadsIt)
{
    // A pointer, because the handler below captures by copy: a captured reference would copy the
    // list itself.
    ScrollRect *const list = &AddGrouped(CLASS);
    Open("{1, 100}");
    SceneObject *object = Add(
        R"({ "rect": { "SizeDelta": [50, 100] },
        "components": [{ "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 5000] } }] })");
    auto *other = object->Get<ScrollRect>();
    // Each handler sets the other list, so every change may echo. Places are passed on as
    // fractions, since the lists differ in length: 100 rows can scroll by 11000 - 400 = 10600
    // units, the other one by 5000 - 100 = 4900.
    list->OnChanged.Add([=](Vector2 aPlace) { other->SetVerticalPosition(aPlace.y); });
    other->OnChanged.Add([=](Vector2 aPlace) { list->SetVerticalPosition(aPlace.y); });
    list->SetVerticalPosition(0.9f);
    list->Transform().SetLocalScale(Vector3(0)); // as closed windows are
    Frame::Run(0.02);
    // The other list moves while this one has no size. Shown again, this one has to take over the
    // 0.4 and not push its own 0.9 back.
    other->SetVerticalPosition(0.4f);
    Frame::Run(0.02);
    list->Transform().SetLocalScale(Vector3(1));
    for (int i = 0; i < 3; ++i) Frame::Run(0.02);
    EXPECT_NEAR(other->VerticalPosition(), 0.4f, 1e-3f);
    EXPECT_NEAR(list->VerticalPosition(), 0.4f, 1e-3f);

    for (const auto &[way, seen] : {std::pair("list:ScrollTo(0, 50, 0, 0)", "0.50@0 0.51@110 0.52@220 0.53@330"),
                                    std::pair("list:ScrollTo(0, 20, 0.3, 0)", "0.20@0 0.21@110 0.22@220 0.23@330")})
    {
        // The other list is still coasting when this one is sent away, and its echo must not drag
        // this one off the place asked for.
        other->Velocity = {0, 500};
        Frame::Run(0.02);
        Run(way);
        Pass(1);
        EXPECT_EQ(Look(*list), seen);
        EXPECT_NEAR(other->VerticalPosition(), list->VerticalPosition(), 1e-3f);
    }
}

TEST_F(GroupedList, GivesItemsTheRoomThatTheirLayoutAsksFor)
{
    const ScrollRect &list = AddGrouped(CLASS);
    SceneObject &item = list.Content->Transform().Find("Texts/Item")->Owner();
    // From here on the fitter sizes an item by what its label asks for. The pattern is changed
    // before Open, so that the copies have it too.
    item.Get<VerticalGroup>()->SetControlsHeight(true);
    item.Add<ContentFitter>()->SetHeight(ContentFitter::EFit::PREFERRED);
    item.Transform().Child(0)->Owner().Add<LayoutElement>();
    Run(R"lua(
        function fill(item)
            local text = item.Trans.Owner:GetBelow(Engine.Label, true)
            text.Text = item.Id
            text.Owner:Get(Engine.LayoutElement).PreferredHeight = 50 + item.Id * 20
        end)lua");
    Open("{3, 40}");
    // Item n asks for 50 + 20n, and 10 lie between two items. The heights 50, 70, 90 and 110
    // therefore put the tops at 0, 60, 140, 240 and 360.
    EXPECT_EQ(Look(list), "0@0 1@60 2@140 3@240 4@360");
    // The same if it is filled before its page is shown.
    list.Owner().SetActive(false);
    Open("{3, 40}");
    list.Owner().SetActive(true);
    Frame::Run(0.02);
    EXPECT_EQ(Look(list), "0@0 1@60 2@140 3@240 4@360");
    Run("list:ScrollTo(0, 10, 0, 0)");
    // Item 10 is 50 + 200 = 250 high, which puts item 11 at 260.
    EXPECT_EQ(Look(list), "10@0 11@260");
    // It follows in the same frame, with what comes into view by that.
    Run("list.Owner:GetBelow(Engine.LayoutElement).PreferredHeight = 100");
    Frame::Run(0.02);
    // Item 10 now takes 100, so item 11 moves up to 110. With its own 270 and the gap of 10 it
    // makes room for item 12 at 390.
    EXPECT_EQ(Look(list), "10@0 11@110 12@390");
}

TEST_F(GroupedList, PutsAFewInTheMiddle)
{
    ScrollRect &list = AddGrouped(CLASS, false);
    Run("list.mLessOneLineToCenter = true");
    Open("{1, 2}");
    Frame::Run(0.02);
    EXPECT_EQ(Look(list, false), "0.0@97 0.1@207");
    Drag({300, 200}, {-200, 0});
    // Both rows fit into the view, so there is nothing to scroll and a drag leaves them in the
    // middle.
    EXPECT_EQ(Look(list, false), "0.0@97 0.1@207");
    Run("list:RefreshGroupCount(0, 4)");
    // Four rows reach to 435, beyond the 400 of the view, so they begin at the padding of 5 and
    // not in the middle.
    EXPECT_EQ(Look(list, false), "0.0@5 0.1@115 0.2@225 0.3@335");
    // The script hides a row that the list then drops. Its being inactive must not upset the room
    // reckoned for the two that remain.
    list.Content->Transform().Find("group_0/3")->Owner().SetActive(false);
    Run("list:RefreshGroupCount(0, 2)");
    EXPECT_EQ(Look(list, false), "0.0@97 0.1@207") << "what has gone with one that a script has hidden";
}

TEST_F(GroupedList, TellsWhenItIsPulledBeyondItsEnd)
{
    AddGrouped(CLASS);
    Open("{1, 8}");
    Run(R"lua(
        told = ""
        list:SetDragOverCallback(function() told = told .. "over " end)
        list:SetDragToEndCallback(function()
            told = told .. "end "
            list:RefreshGroupCount(0, infos[1].Count + 8)
        end)
        list:ScrollToEnd(0))lua");
    Press({200, 50});
    // The moves go on beyond the end, but "over" is told once and not at each of them, and "end"
    // has to wait for the release.
    for (int i = 0; i < 10; ++i) MoveTo({200, 50 + 30.0f * float(i)});
    Run("assert(told == 'over ', told)");
    Release({200, 350});
    Pass(2);
    Run("assert(told == 'over end ' and infos[1].Count == 16, told)");
    // The callback has added 8 rows, each 110 with its gap, so the end lies 880 further on, and a
    // drag of 200 can't reach it.
    Drag({200, 50}, {0, 200});
    Run("assert(told == 'over end ', told)"); // the end is further on now
}

TEST_F(GroupedList, LetsScriptsActWhileItFills)
{
    const ScrollRect &list = AddGrouped(CLASS);
    const std::vector<Group> groups = {{0, 1}, {1, 50}, {3, 30}};
    // once swaps fill for one that runs act before the first item only. act is cleared before it
    // is called, so fills that it causes don't run it again. plainFill keeps the original for the
    // cases further down.
    Run("once = function(act) local plain = fill fill = function(item) if act then local now = act act = nil now(item) "
        "end plain(item) end end "
        "plainFill = fill");
    // Each cell may ask once for all to be filled anew.
    Run(R"lua(
        asked, waiting, count = {}, {}, 0
        fill = function(item)
            count = count + 1
            waiting[item.Id] = not asked[item.Id] or nil
            asked[item.Id] = true
            if waiting[item.Id] then list:UpdateGroupItemList(0) end
        end)lua");
    // A cell is put into waiting when it is first filled and taken out when it is filled again, so
    // an empty waiting means that no request was lost.
    Open("{2, 50}");
    // All cells in view ask during the same pass, yet the count is just twice their number: the
    // requests made in one pass are answered by one more pass, not by one for each.
    Run("assert(#asked > 20 and not next(waiting), next(waiting)) "
        "asked, count = {}, 0 list:UpdateGroupItemList(0) assert(count == 2 * list:GetShowItemCount(0), count)");
    // Each act is tried within each of the calls below, from the group that is being filled at
    // that moment. As a measure, the same act is first run after the call.
    for (const char *act :
         {"list:Refresh(false, false, nil, nil, 1, 5, true)", "list:ScrollTo(1, 20, 0, 0)", "list:ScrollToEnd(0)",
          "list.VerticalPosition = 1", "list:RefreshGroupCount(0, 1)", "list:Fold(0, true) list:Fold(0, false)",
          "list:Clear() refit(shown) list:Refresh(false, false, nil, nil, 0, 0, true) list:SnapTo(1, 9, 0)",
          "list:UpdateGroupItemList(1)", "list:Refit(infos)", "item.Trans.Owner:Destroy()"})
        for (const auto &[group, when] : {std::pair(0, "list:Refresh(false, false, nil, nil, 0, 0, true)"),
                                          {0, "list:ScrollTo(1, 33, 0, 0)"},
                                          {0, "list:ScrollTo(2, 9, 0, 0)"},
                                          {2, "list:ScrollTo(2, 9, 0, 0)"}, // measures rows above the view
                                          {0, "list:UpdateGroupItemList(1)"}})
        {
            SCOPED_TRACE(std::string(act) + " in " + when + " from group " + std::to_string(group));
            // fill is put back because the case before has left its own wrapper there, and shown
            // is the table that one of the acts refits with.
            Run("fill = plainFill shown = { {0, 1}, {1, 50}, {3, 30} }");
            Open(groups, group, 20 * group);
            // One act uses item, which inside a fill is the argument. Out here a global takes its
            // place, made from the parent of the first label found.
            Run(std::string(when) + " item = { Trans = list.Content:GetBelow(Engine.Label).Transform.Parent } " + act);
            Pass(0.1);
            const std::string look = Look(list);
            Open(groups, group, 20 * group);
            // The infos still hold the function they were opened with, so the wrapper has to be
            // set in each of them before it can be called.
            Run(std::string("once(function(item) ") + act +
                " end) for _, info in ipairs(infos) do info.FillItem = fill end " + when);
            Pass(0.1);
            Check(list, groups);
            EXPECT_EQ(Look(list), look) << "as if it was asked for afterwards";
            EXPECT_LE(CountAlive(list), 20);
            EXPECT_TRUE(list.Enabled());
        }
    // It may even end the list.
    Run("fill = plainFill once(function() list.Owner:DestroyNow() end) for _, info in ipairs(infos) do info.FillItem = "
        "fill end "
        "list:ScrollTo(1, 0, 0, 0)");
    // A frame has to pass without the list, in case something was still waiting for it.
    Frame::Run(0.02);
}

TEST_F(GroupedList, LetsItemsEnterOneAfterTheOther)
{
    const ScrollRect &list = AddGrouped(CLASS);
    AddEntrances(list);
    // The three rows of group 0 begin at 5, 115 and 225, and group 1 at 350 with its first row at
    // 355, so four rows are in view.
    Refit("{1, 3}, {1, 20}");
    Run(R"lua(
        list.mItemFadein, list.mItemFadeinIntervalTime = true, 0.1
        told = ""
        local function tell(what) return function(group, item) told = told .. what .. (group and group .. "." .. math.tointeger(item) or "") .. " " end end
        list:AddFadeInFinishCallback(tell("run"))
        function open(onCreateOnly)
            told = ""
            list:Refresh(true, true, tell("<"), tell(">"), 0, 0, onCreateOnly)
            list:SetGuideFadeInCallback(0, 1, tell("guide"))
        end
        open(false))lua");
    EXPECT_EQ(Alphas(list), "0 0 0 0 ");
    EXPECT_FALSE(list.Enabled()); // nobody drags it yet
    Pass(0.3);
    EXPECT_TRUE(list.Enabled());
    Pass(0.4);
    EXPECT_EQ(Alphas(list), "10 10 10 10 ");
    // Each group has its own turn, so 0.0 and 1.0 begin together. The others follow every 0.1 s,
    // and an entrance takes 0.2 s: 0.1 ends at 0.3 s and 0.2 at 0.4 s. The guide and the run are
    // told of just before the end of the row they wait for.
    Run("assert(told == '<0.0 <1.0 <0.1 <0.2 >0.0 >1.0 guide >0.1 run >0.2 ', told) told = ''");
    // What comes into view goes on in the same way, and the run isn't told of again.
    Run("list:ScrollTarget(110, 0)");
    // 1.1 begins at 465 in the content, so an offset of 110 brings it into view at 355, where it
    // starts from nothing.
    EXPECT_EQ(Alphas(list), "10 10 10 10 0 ");
    Pass(0.5);
    EXPECT_EQ(Alphas(list), "10 10 10 10 10 ");
    Run("assert(told == '<1.1 >1.1 ', told)");

    // Each counts once, also one that leaves the view before its turn.
    Run("open(true) list:ScrollTarget(350, 0)");
    EXPECT_EQ(Alphas(list), "0 0 10 10 10 ");
    Pass(1);
    // The second result of gsub is the number of matches, so this counts how often the end of the
    // run was told.
    Run("local _, runs = told:gsub('run', '') assert(runs == 1, told)");
    EXPECT_EQ(Alphas(list), "10 10 10 10 10 ");
    // Twice as fast; and put back.
    Run("open(true) list:SetFadeInTimeScale(2)");
    // At normal speed the last of the four rows is done after 0.4 s; twice as fast it takes 0.2 s,
    // so 0.25 s is enough.
    Pass(0.25);
    Run("assert(told:find('run'), told) list:SetFadeInTimeScale(1) open(true)");
    Pass(0.12);
    // Row 0.1 would be done only after 0.3 s, so at 0.12 s the guide can have been told of only
    // because of the break.
    Run("list:BreakFadeInAnimManual() assert(told:find('guide')) told = ''");
    Pass(1);
    EXPECT_EQ(Alphas(list), "0 0 0 0 ");
    Run("list:PlayFadeInAnimManual() assert(told == '', told)"); // not before the next refresh
    Run("open(true)");
    Pass(0.12);
    // Rows are still entering or waiting for their turn, and none of their callbacks may come once
    // the list is gone.
    DestroyNow(&list.Owner());
    Run("told = ''");
    Pass(1);
    Run("assert(told == '', told)");
}

TEST_F(GroupedList, FadesItemsAtItsEdges)
{
    const ScrollRect &list = AddGrouped(CLASS);
    // Added to the pattern item, so that every copy has its own.
    list.Content->Transform().Find("Rows/Item")->Owner().Add(*Class::Named("Quillmark.Framework.UI.UIAlphaBatchCtrl"));
    Run("list.mItemMask = true");
    Open("{1, 20}");
    Run("list:ScrollTarget(85, 0)"); // 80 of the first are out, and 40 of the last are in
    Frame::Run(0.02);
    // With the offset of 85 the rows begin at -80, 30, 140, 250 and 360. The first has 20 units
    // left in view and the last 40; of 50 that is 0.4 and 0.8.
    EXPECT_EQ(Alphas(list), "4 10 10 10 8 ");
}

TEST_F(GroupedList, GoesOnAfterBadInput)
{
    const ScrollRect &list = AddGrouped(CLASS);
    const std::vector<Group> groups = {{0, 1}, {1, 50}};
    const std::string name = "Quillmark.Framework.UI.LayoutScrollRect";
    {
        // The braces limit the expectation to these calls, which come before any group is known.
        const ExpectedLine early(name + ".Refresh on \"List\": it needs groups first, by Refit");
        Run("list:Refresh(false, false, nil, nil, 0, 0, true) list:Clear()");
    }
    Open(groups);
    // Each call comes with the line it has to leave in the console. Group 1 has items 0 to 49, so
    // 50 is the first one too many. The call with -5 is followed by one with 50, which keeps the
    // count as it was for the cases after it.
    for (const auto &[script, line] : std::initializer_list<std::pair<const char *, const char *>>{
             {"list:ScrollTo(1, 50, 0, 0)", "ScrollTo on \"List\": group 1 has no item 50"},
             {"list:SnapTo(1, -1, 0)", "SnapTo on \"List\": group 1 has no item -1"},
             {"list:ScrollTarget(0/0, 0)", "ScrollTarget on \"List\": the target is no number"},
             {"list:SetFadeInTimeScale(-1)", "SetFadeInTimeScale on \"List\": -1.000000 is no speed"},
             {"list:RefreshGroupCount(1, -5) list:RefreshGroupCount(1, 50)",
              "RefreshGroupCount on \"List\": a group can't have -5 items"},
             {"list:GetViewIndex(nil)", "GetViewIndex on \"List\": there is no item"},
             {"list:Refit({ list:CreateGroupInfo(9, 1, false, fill) }) list:Refresh(false, false, nil, nil, 0, 0, "
              "true)",
              "Refit on \"List\": group 0 has the style 9, but there are 4: such groups are left out"}})
    {
        const ExpectedLine expected(name + "." + line);
        Run(script);
    }
    // The last case has left the list with a group that can't be shown, so it is opened afresh.
    Open(groups);
    // A missing group is an error that the script can catch, while a missing item above gave only
    // a line. The true in find makes it look for plain text. The targets of 1e30 lie far beyond
    // both ends.
    Run(R"lua(
        for _, call in ipairs({ function() list:ScrollTo(2, 0, 0, 0) end, function() list:SnapTo(-1, 0, 0) end,
                                function() list:GetMaxItemShowNum(7) end, function() list:PlayResetAnim(7, 0, nil) end,
                                function() list:Refresh(false, false, nil, nil, 2, 0, true) end }) do
            local works, why = pcall(call)
            assert(not works and why:find("there is no group", 1, true), why)
        end
        list:ScrollTarget(1e30, 0)
        list:ScrollTarget(-1e30, 0)
        list:ScrollTarget(1e30, 0.1))lua");
    // Ten frames are 0.2 s and outlast the last ride of 0.1 s, so the list is at rest when it is
    // compared.
    for (int i = 0; i < 10; ++i) Frame::Run(0.02);
    Check(list, groups);
    Run("list:Clear() list:Clear()");
    EXPECT_EQ(Look(list), "");
    Frame::Run(0.02);

    DestroyNow(&list.Owner());
    const ScrollRect &broken = AddGrouped(CLASS);
    // The item is taken away before Refit, which is where its lack has to be noticed.
    DestroyNow(&broken.Content->Transform().Find("Title/Item")->Owner());
    const ExpectedLine expected(name + ".Refit on \"List\": the content can't work: its group \"Title\" has no item");
    Refit("{0, 1}");
}
