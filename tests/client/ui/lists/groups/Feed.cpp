/*
 * Tests a scroll list of grouped rows that grows at its end while its oldest rows are taken away.
 * Each test keeps a vector of Group as its model and changes it in step with the script calls.
 * Check compares that model with what is seen and returns the offset of the view, so two results
 * of it tell how far the list has moved. The model has to be up to date before Check runs. Bad
 * calls, and calls made while a row is being filled, are covered as well.
 */
#include "GroupedDesk.h"

#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class Feed : public GroupedDesk
{
protected:
    static constexpr const char *CLASS = "Quillmark.Framework.UI.LayoutBidirectionScrollRect";
};
}

TEST_F(Feed, ShowsWhatIsInViewHoweverItMoves)
{
    for (const bool isVertical : {true, false})
    {
        const ScrollRect &list = AddGrouped(CLASS, isVertical);
        // A Group is its style, its count, whether it is folded, and its first id. The mix has an
        // empty group and a folded one, and first ids other than 0, so an id mistaken for an index
        // would show.
        const std::vector<Group> groups = {{3, 40, false, 100}, {0, 1},       {1, 0},
                                           {2, 21, false, 7},   {0, 1, true}, {3, 30, false, 5}};
        Open(groups, 0, 20);
        Wander(list, groups, isVertical,
               {"list.NormalizedPosition = Engine.Vector2(any(11) / 10, any(11) / 10)", "list:FastScrollToEnd()",
                "list:ScrollToEnd()", "list:Refresh(false, false, nil, nil, 5, any(30), true)",
                "list:RefreshGroupCount(5, any(40))", "for i = 1, 4 do list:ReplaceItem(0) end"});
        DestroyNow(&list.Owner());
    }
}

TEST_F(Feed, MovesWithTheFingerHoweverFast)
{
    const ScrollRect &list = AddGrouped(CLASS);
    const std::vector<Group> groups = {{3, 300, false, 100}, {1, 10}};
    // Beginning at item 150 of 300 leaves way to go in both directions.
    Open(groups, 0, 150);
    ExpectToFollowTheFinger(list, groups);
    // Its beginning is where it really is, whatever was reckoned with.
    for (int i = 0; i < 60; ++i) Throw({200, 390}, {0, -380});
    // The finger has gone 60 x 380 = 22800 units towards the beginning; the list gets time to
    // settle before its offset is compared with 0.
    Pass(3);
    EXPECT_NEAR(Check(list, groups), 0, 0.2);
}

TEST_F(Feed, FollowsWhatIsNew)
{
    const ScrollRect &list = AddGrouped(CLASS);
    std::vector<Group> groups = {{3, 5, false, 100}};
    Open(groups, 0, 2); // too few to begin there
    // Gives where the last row in view ends, if that is the newest one, and otherwise -1, which
    // can't pass for the 400 of the view's edge. With 5 rows from id 100 the newest is "0.104". At
    // least one row has to be in view, as back() needs one.
    const auto end = [&]
    {
        Check(list, groups);
        const std::vector<SeenRow> seen = Seen(list);
        return seen.back().Text == "0." + std::to_string(groups[0].FirstId + groups[0].Count - 1) ? seen.back().End
                                                                                                  : -1;
    };
    EXPECT_NEAR(end(), 400, 0.01f);
    Run("assert(list:HadShowEndItem() and list:IsScrollEnd())");

    // A step a frame, until a finger stops it.
    groups[0].Count = 25;
    Run("list:RefreshGroupCount(0, 25) assert(not list:IsScrollEnd()) list:SetScrollVelocity(20) list:ScrollToEnd()");
    const double start = Check(list, groups);
    // Eight frames at 20 units make 160 of the 200 expected below. The other 40 come about during
    // the click, so a press without a drag must not stop the scroll.
    for (int i = 0; i < 8; ++i) Frame::Run(0.02);
    Click({200, 200}); // which is no drag
    EXPECT_NEAR(Check(list, groups), start + 200, 0.01);
    Drag({200, 200}, {0, -40});
    const double stopped = Check(list, groups);
    Pass(0.2);
    // Compared exactly, since not even a part of a step may follow once a drag has stopped it.
    EXPECT_EQ(Check(list, groups), stopped);
    Run("assert(not list.mIsInScroll) list:ScrollToEnd()");
    Pass(3);
    EXPECT_NEAR(end(), 400, 0.01f);
    Run("assert(not list.mIsInScroll)");

    // The oldest go, and nothing that is seen moves but by what is new.
    const auto replace = [&]
    {
        // The count stays the same, so the newest id rises with the first: after ten calls the 25
        // rows go from 110 to 134.
        ++groups[0].FirstId;
        Run("list:ReplaceItem(0)");
    };
    const std::string before = Look(list);
    for (int i = 0; i < 10; ++i) replace();
    EXPECT_EQ(Look(list), before);
    Run("assert(infos[1].StartId == 110)");
    Run("list:FastScrollToEnd()");
    EXPECT_NEAR(end(), 400, 0.01f);
    Run("list:Refresh(false, false, nil, nil, 0, 0, true)");
    EXPECT_NEAR(Check(list, groups), 0, 0.01);
    replace(); // the one at the top: the next takes its place
    EXPECT_NEAR(Check(list, groups), 0, 0.01);
    EXPECT_EQ(Seen(list).front().Text, "0.111");
}

TEST_F(Feed, FollowsWhatIsNewAlsoFromBeyondItsEnd)
{
    const ScrollRect &list = AddGrouped(CLASS);
    std::vector<Group> groups = {{3, 25, false, 100}};
    Open(groups);
    Run("list:SetScrollVelocity(20)");
    // Each round waits one frame longer after the drag, from 0 to 11, so the new row arrives at
    // different moments of the way back from beyond the end.
    for (int frames = 0; frames < 12; ++frames) // since the finger has left it
    {
        Run("list:FastScrollToEnd()");
        Drag({200, 100}, {0, 250});
        for (int i = 0; i < frames; ++i) Frame::Run(0.02);
        groups[0].Count += 1;
        // The list has to count as being at its end also while it is still beyond it.
        Run("assert(list:IsScrollEnd()) list:RefreshGroupCount(0, " + std::to_string(groups[0].Count) +
            ") list:ScrollToEnd()");
        Pass(1);
        Check(list, groups);
        EXPECT_NEAR(Seen(list).back().End, 400, 0.01f) << "after " << frames << " frames";
    }
}

TEST_F(Feed, GoesOnAfterBadInputAndInTheMiddleOfAFill)
{
    const ScrollRect &list = AddGrouped(CLASS);
    {
        // The list has no groups yet. The braces end the expectation before the rest of the test
        // runs.
        const ExpectedLine expected(
            "LayoutBidirectionScrollRect.SetScrollVelocity on \"List\": 0.000000 leads nowhere");
        Run("list:ReplaceItem(0) list:FastScrollToEnd() list:Clear() assert(list:IsScrollEnd()) "
            "list:SetScrollVelocity(0)");
    }
    const std::vector<Group> groups = {{3, 60, false, 100}};
    Open(groups);
    // The script changes the first id itself and keeps the count, so RefreshGroupCount has to take
    // up new ids although the number of rows is the same.
    Run("list:FastScrollToEnd() infos[1].StartId = 110 list:RefreshGroupCount(0, 60)");
    Frame::Run(0.02);
    Check(list, {{3, 60, false, 110}});
    // Each act runs twice: first after the call it is paired with, which gives the look to expect,
    // then from within the first fill of that same call. Both have to end alike.
    for (const char *act :
         {"list:FastScrollToEnd()", "list:ReplaceItem(0) list:Refresh(false, false, nil, nil, 0, 9, true)",
          "list.VerticalPosition = 1", "list:RefreshGroupCount(0, 60)",
          "list:Refresh(false, false, nil, nil, 0, 30, true)", "list:ScrollToEnd()"})
        for (const char *when : {"list:Refresh(false, false, nil, nil, 0, 20, true)", "list:FastScrollToEnd()"})
        {
            SCOPED_TRACE(std::string(act) + " in " + when);
            Open(groups);
            Run(std::string(when) + " " + act);
            Pass(0.1);
            const std::string look = Look(list);
            Open(groups);
            // done is set before the act runs; otherwise the fills that the act causes would run
            // it again without end.
            Run(std::string("local done infos[1].FillItem = function(item) fill(item) if not done then done = true ") +
                act + " end end " + when);
            Pass(0.1);
            Check(list, groups);
            EXPECT_EQ(Look(list), look) << "as if it was asked for afterwards";
            EXPECT_TRUE(list.Enabled());
        }
    // The list is destroyed by the fill that it is calling. The frame afterwards lets whatever was
    // left waiting come to its turn.
    Run("local done infos[1].FillItem = function(item) if not done then done = true list.Owner:DestroyNow() end end "
        "list:Refresh(false, false, nil, nil, 0, 0, true)");
    Frame::Run(0.02);
}
