/*
 * Lets lists bring in their letters one by one and checks how a tap on the background hurries
 * them. The fixture opens a page with three lists, Old, New and Plain, and moves time on in fixed
 * frames, so a test can count the letters that have come by a given moment. The modal starts as
 * NORMAL, goes to IN_ACCELERATE on a tap and to FADE_IN_END when its lists are done. Lua globals
 * decide how Old is filled, and have to be set before the page is shown.
 */
#include "client/ui/layers/UIModal.h"

#include "engine/input/Input.h"
#include "engine/scene/Frame.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/ui/pages/Screens.h"

using namespace Engine;

namespace
{
// One curve over the alpha of a CanvasGroup. aKeys goes in as a JSON list, each key being a time,
// a value and two slopes: from 0 to 1 within 0.1 seconds is a straight line at slope 10.
std::string Clip(const std::string &aKeys)
{
    return R"({ "type": "Engine.AnimationClip", "Tracks": [{ "Type": "Engine.CanvasGroup", "Member": "Alpha",
               "Curve": { "Keys": )" +
           aKeys + " } }] }";
}

// aFadesIn is set in without quotes, so it has to be true or false as JSON writes them. Letters
// start 0.2 seconds apart. Six of them are 180 high and fit into the 300 of the list.
std::string List(const std::string &aName, const std::string &aFadesIn)
{
    return R"({ "name": ")" + aName + R"(", "rect": { "SizeDelta": [300, 300] }, "components": [
        { "type": "Quillmark.Framework.UI.LayoutScrollRect", "Content": "@Back/)" +
           aName + R"(/Rows", "IsHorizontal": false, "mItemFadein": )" + aFadesIn +
           R"(, "mItemFadeinIntervalTime": 0.2 }],
        "children": [{ "name": "Rows", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 0] },
          "components": [{ "type": "Engine.VerticalGroup" }], "children": [
            { "name": "Letters", "rect": { "SizeDelta": [300, 30] }, "components": [{ "type": "Engine.VerticalGroup" }],
              "children": [{ "name": "Letter", "rect": { "SizeDelta": [300, 30] }, "components": [
                { "type": "Engine.CanvasGroup" },
                { "type": "Engine.Animation", "PlaysAtStart": false,
                  "Clips": ["Assets/GameResources/UI/item_fadein_0.anim", "Assets/GameResources/UI/item_fade_reset_0.anim"] }] }] }] }] })";
}

/// A page over its background, with letters that come in for more than a second.
class Modals : public Screens
{
protected:
    Modals()
    {
        // Letter i of New starts at 0.2 * i and takes 0.1 seconds, so the sixth is there after
        // 1.1. Old gets two letters unless the global old says otherwise; with later it gets none
        // until fillOld is called.
        Begin({{"UI/item_fadein_0.anim", Clip("[[0, 0, 10, 10], [0.1, 1, 10, 10]]")},
               {"UI/item_fade_reset_0.anim", Clip("[[0, 0, 0, 0], [0.01, 0, 0, 0]]")},
               {"Letters", R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                   "components": [{ "type": "Quillmark.UI.UILuaPage", "keyList": ["old", "new", "plain"], "valueList":
                       ["@Back/Old:Quillmark.Framework.UI.LayoutScrollRect",
                        "@Back/New:Quillmark.Framework.UI.LayoutScrollRect",
                        "@Back/Plain:Quillmark.Framework.UI.LayoutScrollRect"] }],
                   "children": [{ "name": "Back", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                     "components": [{ "type": "Engine.Image" },
                       { "type": "UIModal", "AllowAccFadeIn": true, "ListenScrollViewArr": ["@Back/Old", "@Back/New", "@Back/Plain"] }],
                     "children": [)" +
                               List("Old", "true") + "," + List("New", "true") + "," + List("Plain", "false") +
                               "] }] }"}},
              R"lua(
                  local function show(list, letters)
                      list:Refit({ list:CreateGroupInfo(0, letters, false, function() end) })
                      list:Refresh(true, true, nil, nil, 0, 0, true)
                  end
                  classes.Letters = { DoShow = function(self, page, widgets)
                      function fillOld() show(widgets.old, 6) end
                      if old ~= "later" then show(widgets.old, old or 2) end
                      show(widgets.new, 6) show(widgets.plain, 3)
                  end })lua");
        // Set before the page opens. A hurried list runs at ten times its pace.
        Pages().FadeInTimeScale = 10;
        mPage = Open(1);
    }
    // Puts the usual pace back, so that the 10 doesn't last beyond this fixture.
    ~Modals() override { Pages().FadeInTimeScale = 1; }

    static void Pass(double aSeconds)
    {
        // Counts down in frames of 0.02, so 0.4 seconds are 20 frames. The small margin keeps a
        // rounding rest from adding another one.
        for (double left = aSeconds; left > 0.001; left -= 0.02) Frame::Run(0.02);
    }
    // Press and release each get a frame, so a tap takes 0.04 seconds of the time in which letters
    // come in.
    static void Tap()
    {
        for (const auto kind : {PointerChange::EKind::PRESSED, PointerChange::EKind::RELEASED})
        {
            Input::Tell({kind, 0, {10, 10}});
            Frame::Run(0.02);
        }
    }
    UIModal &Modal() { return *Pages().GetPage(mPage)->Owner().GetBelow<UIModal>(); }
    /// How many new letters are there for good.
    int64_t Letters()
    {
        // Looks at New, the second of the lists. A letter that is still fading has less alpha and
        // isn't counted.
        int64_t letters = 0;
        for (const auto *group : Modal().ListenScrollViewArr[1]->Content->GetAllBelow<CanvasGroup>())
            letters += group->Alpha > 0.99f;
        return letters;
    }

    // The id under which Modal looks the page up, so a test that opens the page anew has to store
    // the new one.
    int32_t mPage = 0;
};
}

TEST_F(Modals, HurryListsWhenTheBackgroundIsTapped)
{
    Pass(0.4);
    EXPECT_EQ(Letters(), 2);
    EXPECT_EQ(Modal().State(), UIModal::EModalState::NORMAL); // one list has more to show
    // The second tap comes while the lists already hurry and must neither end nor restart it.
    Tap();
    Tap();
    EXPECT_EQ(Modal().State(), UIModal::EModalState::IN_ACCELERATE);
    // At ten times the pace the letters follow each other after 0.02 seconds, so the four that are
    // left fit in here; without a tap the sixth would need until 1.1.
    Pass(0.16);
    EXPECT_EQ(Letters(), 6);
    EXPECT_EQ(Modal().State(), UIModal::EModalState::FADE_IN_END);
    EXPECT_EQ(Modal().ListenScrollViewArr[0]->FadeInTimeScale, 1);

    // Each time that it is shown, also when it went away too early.
    for (int i = 0; i < 2; ++i)
    {
        Pages().HidePage(mPage);
        Pages().ShowPage(mPage, nullptr);
        EXPECT_EQ(Modal().State(), UIModal::EModalState::NORMAL);
        Pass(0.4);
        EXPECT_EQ(Letters(), 2);
        Tap();
    }
    Pass(0.16);
    EXPECT_EQ(Modal().State(), UIModal::EModalState::FADE_IN_END);

    // Without a tap, the last letter ends it, too; and a page that closes takes all of it along.
    Pages().HidePage(mPage);
    Pages().ShowPage(mPage, nullptr);
    Pass(1.3);
    EXPECT_EQ(Modal().State(), UIModal::EModalState::FADE_IN_END);
    EXPECT_EQ(Modal().Layer.Get(), Pages().GetPage(mPage));
    Pages().HidePage(mPage);
    Pages().ShowPage(mPage, nullptr);
    // Closes while the lists hurry, then lets a second pass in which nothing may still reach for
    // them.
    Tap();
    Pages().ClosePage(mPage);
    Pass(1);
}

TEST_F(Modals, HurryNoLongerThanOneListComesIn)
{
    // 0 counts as true in Lua, so old or 2 gives 0, and DoShow reads it anew each time the page is
    // shown.
    Run("old = 0"); // and there the list stays empty
    for (const bool isTapped : {true, false})
    {
        Pages().HidePage(mPage);
        Pages().ShowPage(mPage, nullptr);
        Pass(0.4);
        if (isTapped) Tap();
        EXPECT_EQ(Modal().ListenScrollViewArr[0]->FadeInTimeScale, isTapped ? 10 : 1);
        // Long enough for the sixth letter even without the tap. The pace has to be back at 1
        // either way, also for the empty list.
        Pass(1.3);
        EXPECT_EQ(Modal().State(), UIModal::EModalState::FADE_IN_END);
        EXPECT_EQ(Modal().ListenScrollViewArr[0]->FadeInTimeScale, 1);
    }
}

TEST_F(Modals, HurryNobodyWhileTheyWaitForAList)
{
    Run("old = 'later'");
    // Old was filled with two letters when the fixture opened the page. A new page is needed for a
    // list that has never been filled.
    Pages().ClosePage(mPage);
    mPage = Open(1);
    Pass(0.4);
    for (int i = 0; i < 2; ++i)
    {
        // The first tap does hurry New: after 0.64 seconds three letters would be there without
        // it, not six. Then its pace returns to 1 and the modal to NORMAL, since Old is still
        // awaited; the second tap finds nothing to do.
        Tap();
        Pass(0.2);
        EXPECT_EQ(Letters(), 6);
        EXPECT_EQ(Modal().State(), UIModal::EModalState::NORMAL);
        EXPECT_EQ(Modal().ListenScrollViewArr[1]->FadeInTimeScale, 1);
    }
    // Old now brings six letters of its own. They too would take 1.1 seconds, so the end after
    // about 0.64 shows that a tap still works after the earlier ones.
    Run("fillOld()");
    Pass(0.4);
    Tap();
    Pass(0.2);
    EXPECT_EQ(Modal().State(), UIModal::EModalState::FADE_IN_END) << "it is there, too";
}

TEST_F(Modals, HurryWhatAScriptLetsInOneByOne)
{
    // Each letter starts the next from its callback, so they come 0.1 seconds apart and one has
    // come at the first count. The tap has to reach the letters that the script starts after it,
    // too.
    Run(R"lua(classes.Letters = { DoShow = function(self, page, widgets)
        local list = widgets.new
        list:Refit({ list:CreateGroupInfo(0, 6, false, function() end) })
        list:Refresh(false, true, nil, nil, 0, 0, true)
        local function next(i) if i < 6 then list:PlayFadeInAnim(0, i, function() next(i + 1) end) end end
        next(0)
    end })lua");
    Pages().ClosePage(mPage);
    mPage = Open(1);
    Pass(0.1);
    EXPECT_EQ(Letters(), 1);
    Tap();
    Pass(0.16);
    EXPECT_EQ(Letters(), 6);
    Tap(); // nothing is left to hurry
    EXPECT_EQ(Modal().State(), UIModal::EModalState::NORMAL);
}
