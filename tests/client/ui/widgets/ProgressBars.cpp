/*
 * Checks lying and upright progress bars by where their red filling and green mark show up in a
 * drawn picture. Helpers build such a bar from a template, scan the picture along it, and hand
 * over what Lua callbacks wrote into the global "heard", emptying it. The tests go from bars put
 * together by scripts, over fixed values and copies, to runs over time that wait, pause, stop or
 * are replaced from within their own callbacks.
 */
#include "client/ui/widgets/ProgressBar.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;

namespace
{
/// A bar of 200 x 20 or 20 x 200 pixels in the middle of the desk, with a green mark.
class Bars : public ScriptDesk
{
protected:
    // The bar covers pixels 100 to 299 along its length. aFields is put behind a finished entry,
    // so it has to begin with a comma.
    ProgressBar *AddBar(bool aIsUp, const std::string &aKind, const std::string &aFields = "")
    {
        const std::string size = aIsUp ? "[20, 200]" : "[200, 20]";
        SceneObject *bar = AddFor("bar",
                                  R"({ "name": "Bar", "rect": { "SizeDelta": )" + size + R"( },
            "components": [{ "type": "ProgressBar)" +
                                      (aIsUp ? "Vertical" : "Horizontal") +
                                      R"(", "mFilled": "@Fill", "mRunGroup": "@Mark")" + aFields + R"( }],
            "children": [
                { "name": "Fill", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                  "components": [{ "type": "Engine.Image", "Color": "#ff0000", "Kind": ")" +
                                      aKind + R"(",
                                   "FillMethod": ")" +
                                      (aIsUp ? "VERTICAL" : "HORIZONTAL") + R"(" }] },
                { "name": "Mark", "rect": { "SizeDelta": [6, 6] },
                  "components": [{ "type": "Engine.Image", "Color": "#00ff00" }] }] })",
                                  "ProgressBar");
        return bar->Get<ProgressBar>();
    }
    /// Where red begins and ends along the bar, and where the mark is.
    std::array<int, 3> Seen(bool aIsUp)
    {
        const Picture picture = Draw();
        // Red is read at 208, inside the bar's 190 to 209 but beside the mark's 197 to 202, and
        // green at 200, through the mark. The first red fills slot 0 and later ones overwrite slot
        // 1, which so ends as the last; -1 means not seen.
        std::array<int, 3> seen{-1, -1, -1};
        for (int i = 0; i < 400; ++i)
        {
            const auto at = [&](int aAcross) { return aIsUp ? picture.At(aAcross, i) : picture.At(i, aAcross); };
            if (at(208) == RED) seen[seen[0] < 0 ? 0 : 1] = i;
            if (at(200) == GREEN && seen[2] < 0) seen[2] = i;
        }
        return seen;
    }
    static std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }
};
}

TEST_F(Bars, MayBePutTogetherByScripts)
{
    // Both images lie at the same place, so the one not in use is disabled before looking.
    for (const char *name : {"first", "second"}) Lua().Globals().Set(name, AddImage({100, 190}, {200, 20}, {1, 0, 0}));
    Run(R"lua(
        first.Kind, second.Kind = Engine.Image.EKind.SLICED, Engine.Image.EKind.SLICED
        bar = first.Owner:Add(ProgressBarHorizontal)
        bar.Progress = 0.2
        bar.mFilled = first
        bar.Progress = 0.5
        second.Enabled = false)lua");
    EXPECT_EQ(Seen(false), (std::array{100, 199, -1}));
    Run("first.Enabled, second.Enabled, bar.mFilled = false, true, second bar.Progress = 0.25");
    EXPECT_EQ(Seen(false), (std::array{100, 149, -1}));
    Run("bar.Progress = 1");
    EXPECT_EQ(Seen(false), (std::array{100, 299, -1}));
    // The first image was left 100 pixels wide by a progress of 0.5. Taken back at 1, it has to
    // show 200 again, so the cut width mustn't pass for the whole.
    Run("first.Enabled, second.Enabled, bar.mFilled = true, false, first"); // which is cut
    EXPECT_EQ(Seen(false), (std::array{100, 299, -1}));
    // The script sets 60 while the other image is in use, and that becomes the new whole: 100 to
    // 159.
    Run("bar.Progress = 0.5 bar.mFilled = second bar.Progress = 1 "
        "first.Transform.SizeDelta = Engine.Vector2(60, 20) first.Enabled, second.Enabled, bar.mFilled = true, false, "
        "first");
    EXPECT_EQ(Seen(false), (std::array{100, 159, -1})) << "a script has made it shorter meanwhile";
    // Cut to 30 and then moved by 30, it still has its whole of 60: 130 to 189.
    Run("bar.Progress = 0.5 bar.mFilled = second bar.Progress = 1 "
        "first.Transform.AnchoredPosition = first.Transform.AnchoredPosition + Engine.Vector2(30, 0) "
        "first.Enabled, second.Enabled, bar.mFilled = true, false, first");
    EXPECT_EQ(Seen(false), (std::array{130, 189, -1})) << "or moved it";

    // Differing orders, on a bar activated before or only after them, must give one result: a
    // quarter of 200 is 50 wide, and the mark sits at -100 + 50 = -50 from the middle.
    const std::string parts[] = {"bar.Progress = 0.25 ", "bar.mFilled = first ", "bar.mRunGroup = mark "};
    for (std::array order{0, 1, 2}; std::ranges::next_permutation(order).found;)
        for (const std::string shown : {"bar.Owner.Active = true ", ""})
        {
            Lua().Globals().Set("first", AddImage({100, 190}, {200, 20}, {1, 0, 0}));
            Lua().Globals().Set("mark", &AddImage({0, 0}, {6, 6}, {0, 1, 0})->Rect());
            std::string script = "first.Kind = Engine.Image.EKind.SLICED bar = first.Owner:Add(ProgressBarHorizontal) "
                                 "bar.Owner.Active = false mark:SetParent(first.Transform.Parent) " +
                                 shown;
            for (const int part : order) script += parts[part];
            Run(script + "bar.Owner.Active = true");
            Draw();
            Run("assert(first.Transform.Rect.Size.x == 50 and mark.LocalPosition.x == -50) "
                "first.Owner:DestroyNow() mark.Owner:DestroyNow()");
        }
}

TEST_F(Bars, ShowHowFarSomethingIs)
{
    struct Case
    {
        bool IsUp;
        const char *Kind;
        std::array<int, 3> Seen; // of a quarter
    };
    // A quarter ends at 149, and a mark of 6 pixels around 150 begins at 147. SIMPLE pictures stay
    // whole. On upright bars SLICED keeps the upper quarter, and SLICED and SIMPLE leave the mark
    // in the middle, at 197.
    for (const auto &[isUp, kind, seen] : std::vector<Case>{{false, "FILLED", {100, 149, 147}},
                                                            {false, "SLICED", {100, 149, 147}},
                                                            {false, "SIMPLE", {100, 299, 147}},
                                                            {true, "FILLED", {100, 149, 147}},
                                                            {true, "SLICED", {250, 299, 197}},
                                                            {true, "SIMPLE", {100, 299, 197}}})
    {
        ProgressBar *bar = AddBar(isUp, kind, R"(, "Progress": 0.25)");
        EXPECT_EQ(Seen(isUp), seen) << isUp << kind;
        Run("bar.Progress = 7 assert(bar.Progress == 1) bar.Progress = 0 / 0 assert(bar.Progress == 0)");
        Run("bar.Progress = 0.25");
        // Copied while the filling is cut: a copy that took the 50 pixels of a SLICED one for the
        // whole would show only a quarter of those. The original then goes, so that just the copy
        // is seen.
        Lua().Globals().Set("copy", SceneObject::Copy(bar->Owner(), bar->Transform().Parent())->Get<ProgressBar>());
        DestroyNow(&bar->Owner());
        EXPECT_EQ(Seen(isUp), seen) << "copies of one that isn't full";
        Run("copy.Transform.SizeDelta = copy.Transform.SizeDelta * 2 copy.Transform.SizeDelta = "
            "copy.Transform.SizeDelta * 0.5");
        EXPECT_EQ(Seen(isUp), seen);
        Run("copy.Owner:DestroyNow()");
    }
}

TEST_F(Bars, RunToWhatIsNew)
{
    ProgressBar *bar = AddBar(false, "FILLED");
    struct Case
    {
        float From;
        const char *Way; // loops, target, time, whether it increases
        double Seconds;
        std::string Heard;
        float End;
    };
    // The time covers the whole way, with loops and an unclamped target. 0.5 to 1.5 in 1 s reaches
    // 1 after 0.5 s and ends there; 0.5 down to -2 meets 0 after 0.5 / 2.5 = 0.2 s. Two loops from
    // 0.5 to 0.5 are 0.5 + 1 + 0.5 of way in 5 s.
    for (const auto &[from, way, seconds, heard, end] :
         std::vector<Case>{{0.2f, "0, 0.8, 1, true", 1, "end ", 0.8f},
                           {0.5f, "2, 0.5, 5, true", 5, "once once end ", 0.5f},
                           {0.5f, "1, 0.5, 1, false", 1, "once end ", 0.5f},
                           {0.5f, "0, 1.5, 1, true", 0.5, "end ", 1},
                           {0.5f, "0, 1, 0, true", 0.1, "end ", 1},
                           {0.5f, "-3, 1, 1, true", 1, "end ", 1},
                           {0.5f, "0, -2, 1, false", 0.2, "end ", 0},
                           {1, "1, -2, 1, true", 0, "once end ", 0},
                           {0.5f, "0, 0 / 0, 1, true", 0, "end ", 0}})
    {
        Run("heard = '' bar.Progress = " + std::to_string(from) + " bar:PlayProgressAnimation(" + way +
            ", function() heard = heard .. 'once ' end, function() heard = heard .. 'end ' end)");
        // Looks 0.05 s before and after the end is due, and again a second later, when no further
        // call or movement may have come.
        Pass(seconds - 0.05);
        EXPECT_EQ(Lua().Globals().Get<std::string>("heard").find("end"), std::string::npos) << way;
        Pass(0.1);
        EXPECT_EQ(bar->Progress(), end) << way;
        Pass(1);
        EXPECT_EQ(Heard(), heard) << way;
        EXPECT_EQ(bar->Progress(), end) << way;
    }
}

TEST_F(Bars, RunWhileTheyAreWanted)
{
    ProgressBar *bar = AddBar(false, "FILLED", R"(, "Progress": 0)");
    // The last argument makes the run wait until ActiveProgressAnim is set.
    Run("heard = '' function done() heard = heard .. 'end ' end bar:PlayProgressAnimation(0, 1, 1, true, nil, done, "
        "true)");
    Pass(0.5);
    EXPECT_EQ(bar->Progress(), 0);
    Run("bar.ActiveProgressAnim = true");
    Pass(0.5);
    EXPECT_NEAR(bar->Progress(), 0.5f, 0.03f);
    // The second spent inactive doesn't count, so 0.2 s more lead from 0.5 to 0.7.
    bar->Owner().SetActive(false);
    Pass(1);
    bar->Owner().SetActive(true);
    Pass(0.2);
    EXPECT_NEAR(bar->Progress(), 0.7f, 0.03f);
    // Stopping jumps to the target but doesn't call done, so nothing is heard.
    Run("bar:StopProgressAnimation()");
    EXPECT_EQ(bar->Progress(), 1);
    Pass(1);
    EXPECT_EQ(Heard(), "");

    // As long as a great building takes.
    Run("bar.Progress = 0.5 bar:PlayProgressAnimation(0, 1, 1e6, true)");
    // 20 s of 1e6 are 0.5 * 2e-5 = 1e-5 of way. A frame of 0.02 s would add 1e-8, while floats at
    // 0.5 lie 6e-8 apart, so adding that to a float would never move it.
    Pass(20);
    EXPECT_NEAR(bar->Progress() - 0.5f, 1e-5f, 1e-6f);

    // Its callbacks send it elsewhere, stop it and end it.
    Run("bar.Progress = 0 bar:PlayProgressAnimation(0, 0.5, 0.1, true, nil, "
        "function() bar:PlayProgressAnimation(0, 0.25, 0.1, false, nil, done) end)");
    // Long enough for both runs of 0.1 s. The end of the first mustn't clear away the one its
    // callback has just begun.
    Pass(0.4);
    EXPECT_EQ(bar->Progress(), 0.25f);
    EXPECT_EQ(Heard(), "end ");
    // The one "end " comes from the loop callback; stopping there drops the remaining loops and
    // the final call, yet still goes to 0.75.
    Run("bar:PlayProgressAnimation(3, 0.75, 0.5, true, function() done() bar:StopProgressAnimation() end, done)");
    Pass(1);
    EXPECT_EQ(bar->Progress(), 0.75f);
    EXPECT_EQ(Heard(), "end ");
    // The bar is gone when this callback returns, so the run mustn't go on with it.
    Run("bar:PlayProgressAnimation(3, 0.75, 0.5, true, function() done() bar.Owner:DestroyNow() end, done)");
    Pass(1);
    EXPECT_EQ(Heard(), "end ");
}

TEST_F(Bars, MarkTheirEndAlsoOnAPictureThatItsGroupStretches)
{
    AddFor("bar", R"({ "rect": { "SizeDelta": [200, 20] },
        "components": [{ "type": "ProgressBarHorizontal" },
                       { "type": "Engine.HorizontalGroup", "ControlsWidth": true, "ExpandsWidth": true }],
        "children": [{ "name": "Fill", "rect": { "SizeDelta": [0, 20] },
                       "components": [{ "type": "Engine.Image", "Kind": "FILLED" }] }] })",
           "ProgressBar");
    Lua().Globals().Set("mark", &AddImage({0, 0}, {6, 6}, {0, 1, 0})->Rect());
    Run("bar.mRunGroup = mark bar.mFilled = bar.Transform:Find('Fill').Owner:Get(Engine.Image)");
    // Lets the group lay out the picture, whose own SizeDelta has a width of 0. With the 200 it
    // gets, 0.75 lies 150 from the left end, which is 50 right of the middle.
    Draw();
    Run("bar.Progress = 0.75 assert(mark.LocalPosition.x == 50)");
}
