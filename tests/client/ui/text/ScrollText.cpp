/*
 * Checks ScrollText, which moves a label's text through its box when the text is too long for it.
 * Most tests compare pictures: the fixture draws the running label and, 50 pixels higher, a second
 * one that is shifted by hand inside a mask, and both must look alike. Time is moved on by Pass,
 * and value tells how far the text has come, from 0 at its start to 1 at its end. While it runs,
 * the label's anchor is borrowed and has to be given back afterwards.
 */
#include "client/ui/text/ScrollText.h"

#include "client/ui/text/LetterSpacing.h"
#include "engine/core/Describe.h"
#include "engine/ui/Masks.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;
using Quillmark::UI::LetterSpacing;
using Quillmark::UI::Orientation;
using Quillmark::UI::ScrollText;

namespace
{
/// Counts how often the label's triangles are made.
struct Counter : MeshEffect
{
    int Count = 0;
    void Change(UIMesh &, bool) override { ++Count; }
};
const auto description = Describe<Counter, MeshEffect>("Test.Counter");

/// A text in a box of 100 x 24 pixels, and one as it should look above it, in a mask of the same size.
class Marquees : public ScriptDesk
{
protected:
    static constexpr Vector2 SIZE{100, 24};
    static constexpr int32_t LEFT = 150, BOTTOM = 150, ABOVE = 50;

    Marquees()
    {
        Lua().Globals().Set("label", mLabel);
        Lua().Globals().Set("marquee", mMarquee);
        // The mask cuts the shifted text at the same edges at which the running one has to be cut.
        SceneObject &mask = AddPart<RectMask>({LEFT, BOTTOM + ABOVE}, SIZE)->Owner();
        mWanted = AddPart<Label>({0, 0}, SIZE, &mask.Transform());
        for (Label *label : {mLabel, mWanted})
        {
            label->SetSize(18);
            label->SetWraps(false);
            label->SetAnchor(ETextAnchor::MIDDLE_LEFT);
        }
    }
    /// Whether the text looks like the other one, and nothing is seen beside its box.
    bool LooksAsWanted(const std::string &aText, Vector2 aShift)
    {
        mWanted->SetText(aText);
        mWanted->SetShift(aShift);
        const Picture picture = Draw();
        // Goes over the rows from 90 to 189, below the mask that begins at 200. Outside the box's
        // height all must be black; beside the box the wanted pixels come from beside the mask,
        // where nothing is drawn.
        for (int32_t y = BOTTOM - 60; y < BOTTOM + ABOVE - 10; ++y)
            for (int32_t x = 0; x < 400; ++x)
            {
                const bool isInside = y >= BOTTOM && y < BOTTOM + 24;
                const Pixel wanted = isInside ? picture.At(x, y + ABOVE) : BLACK;
                if (std::abs(picture.At(x, y).r - wanted.r) > 2) return false;
            }
        return true;
    }
    /// Where the middle of all that is bright lies.
    double Middle()
    {
        const Picture picture = Draw();
        double sum = 0, places = 0;
        for (int32_t y = BOTTOM; y < BOTTOM + 24; ++y)
            for (int32_t x = LEFT; x < LEFT + 100; ++x)
            {
                sum += picture.At(x, y).r;
                places += (x + 0.5) * picture.At(x, y).r;
            }
        // With nothing bright in the box this is 0 / 0, so a letter has to be in sight.
        return places / sum;
    }

    Label *mLabel = AddPart<Label>({LEFT, BOTTOM}, SIZE), *mWanted;
    // Needs mLabel, so it has to stay declared behind it. mWanted is only set in the constructor,
    // once its mask exists.
    ScrollText *mMarquee = mLabel->Owner().Add<ScrollText>();
};
}

TEST_F(Marquees, RunFromTheStartToTheEndAndAgain)
{
    const std::string text = "Illuminated lily lilt, again!";
    mLabel->SetWraps(true);
    mLabel->SetAnchor(ETextAnchor::MIDDLE_RIGHT);
    mLabel->SetText(text);
    // The way is what doesn't fit into the 100 pixels of the box. Wrapping and the right anchor,
    // set just before, must not show while the text runs.
    const float way = mLabel->PreferredWidth() - 100, seconds = way / ScrollText::MOVE_SPEED;
    EXPECT_TRUE(LooksAsWanted(text, {}));
    auto *counter = mLabel->Owner().Add<Counter>();
    Pass(0.9);
    EXPECT_TRUE(LooksAsWanted(text, {})) << "it waits";
    // 1.5 seconds more than the run itself have passed by now, which has to fall into the rest at
    // the end; one second later the text waits at its start.
    Pass(seconds + 0.6);
    EXPECT_TRUE(LooksAsWanted(text, {-way, 0})) << "at the end";
    Pass(1);
    EXPECT_TRUE(LooksAsWanted(text, {})) << "at the start again";
    EXPECT_EQ(counter->Count, 1) << "to move it, nothing is made anew";
    mMarquee->SetEnabled(false);
    EXPECT_EQ(mLabel->Anchor(), ETextAnchor::MIDDLE_RIGHT);
}

TEST_F(Marquees, MoveEvenly)
{
    mLabel->SetText("               l                             l");
    mMarquee->START_DELAY = 0;
    Pass(0.1);
    double last = Middle();
    for (int i = 0; i < 30; ++i)
    {
        const double now = Middle(); // a hundredth of a second later
        // At 15 pixels a second a frame moves the text by 0.15. If it were moved by whole pixels,
        // the steps would be 0 or 1, and both lie outside the tolerance.
        EXPECT_NEAR(last - now, 0.15, 0.06);
        last = now;
    }
}

TEST_F(Marquees, RunOnlyWhereTheTextIsTooLong)
{
    mLabel->SetAnchor(ETextAnchor::MIDDLE_CENTER);
    mWanted->SetAnchor(ETextAnchor::MIDDLE_CENTER);
    mLabel->SetText("lily");
    Pass(2);
    EXPECT_TRUE(LooksAsWanted("lily", {}));
    mLabel->SetText("A lily in the harbour");
    mWanted->SetAnchor(ETextAnchor::MIDDLE_LEFT);
    EXPECT_TRUE(LooksAsWanted(mLabel->Text(), {}));
    Pass(2);
    EXPECT_GT(mMarquee->value(), 0);
    mLabel->SetText("lily");
    // A text that fits gets its own anchor back, so the wanted one is centred again.
    mWanted->SetAnchor(ETextAnchor::MIDDLE_CENTER);
    EXPECT_TRUE(LooksAsWanted("lily", {}));
    mLabel->Owner().Add<LetterSpacing>()->SetSpacing(200);
    mLabel->SetText("lilt"); // whose letters have more room now
    Pass(2);
    EXPECT_GT(mMarquee->value(), 0);
    mLabel->Rect().SetSizeDelta({300, 24});
    Pass(0.1);
    EXPECT_EQ(mMarquee->value(), 0);
}

TEST_F(Marquees, GoByWhatTheirTextIsNow)
{
    const std::string text = "A lily in the harbour";
    mLabel->SetText(text);
    Pass(2);
    EXPECT_GT(mMarquee->value(), 0);

    // To its end, also once that is further away.
    mWanted->SetAnchor(ETextAnchor::MIDDLE_RIGHT);
    for (const float spacing : {50.0f, -5.0f})
    {
        for (Label *label : {mLabel, mWanted}) label->Owner().GetOrAdd<LetterSpacing>()->SetSpacing(spacing);
        Pass(0.02);
        // The end of the text touches the right edge of the box, so it looks like a label with a
        // right anchor. The way has to follow the spacing, first longer, then shorter.
        mMarquee->SetValue(1);
        EXPECT_TRUE(LooksAsWanted(text, {})) << spacing;
    }
    mWanted->SetAnchor(ETextAnchor::MIDDLE_LEFT);

    // Another one is read from its start; one that only counts goes on.
    for (const auto &[other, goesOn] : {std::pair("A storm in 100 seconds, captains", false),
                                        {"A storm in 99 seconds, captains", true},
                                        {"A storm in the harbour!", false}})
    {
        mMarquee->SetValue(0.5f);
        mLabel->SetText(other);
        Pass(0.02);
        EXPECT_EQ(mMarquee->value() > 0, goesOn) << other;
        EXPECT_EQ(LooksAsWanted(other, {}), !goesOn);
        if (goesOn) continue;
        Pass(0.9);
        EXPECT_EQ(mMarquee->value(), 0) << "it waits";
        Pass(0.2);
        EXPECT_GT(mMarquee->value(), 0);
    }
}

TEST_F(Marquees, RunUpwardsAndBearAnyValue)
{
    Run(R"lua(
        marquee.orientation = Quillmark.UI.Orientation.Vertical
        label.Wraps, label.Anchor = true, Engine.ETextAnchor.LOWER_LEFT
        label.Text = "first second\nthird fourth")lua");
    mWanted->SetWraps(true);
    mWanted->SetCut(false);
    mWanted->SetAnchor(ETextAnchor::UPPER_LEFT);
    const float way = mLabel->PreferredHeight() - 24;
    EXPECT_TRUE(LooksAsWanted(mLabel->Text(), {}));
    for (Label *label : {mLabel, mWanted}) label->Owner().Add<LetterSpacing>()->SetSpacing(5);
    Pass(0.02);
    // Values beyond 1 stop at the end. The way was measured before the letters got more room,
    // which makes lines longer but not higher, so it still holds.
    Run("marquee.value = 7");
    EXPECT_TRUE(LooksAsWanted(mLabel->Text(), {0, way})) << "lines grow across their way";
    Run(R"lua(
        marquee.value = 0/0
        assert(marquee.value == 0)
        marquee.START_DELAY, marquee.FINISH_DELAY = -1, -1/0
        label.Size = 1e30)lua");
    Pass(0.2);
    Run("label.Size = 18 label.Text = nil");
    Pass(0.2);
    // Takes only the label away; the marquee stays on the object and has to bear the frames that
    // follow.
    DestroyNow(mLabel);
    Pass(0.2);
}

TEST_F(Marquees, GiveCopiesWhatTheirTextsWere)
{
    for (const Orientation way : {Orientation::Horizontal, Orientation::Vertical})
        for (const bool isFirst : {false, true}) // as templates list it and its label
        {
            SCOPED_TRACE(std::to_string(int(way)) + (isFirst ? " before" : " behind"));
            SceneObject *original = SceneObject::Make("Text", &mLabel->Transform());
            original->MakeRect().SetSizeDelta(SIZE);
            if (isFirst) original->Add<ScrollText>();
            auto *label = original->Add<Label>();
            original->GetOrAdd<ScrollText>()->SetOrientation(way);
            label->SetAnchor(ETextAnchor::LOWER_RIGHT);
            label->SetText("All hands on deck, all hands on deck, all hands on deck");
            Pass(2);
            EXPECT_NE(label->Anchor(), ETextAnchor::LOWER_RIGHT) << "it runs";
            // Copied in the midst of a run, when the label holds the anchor the marquee has lent
            // it. The copy must still know the first one, and gives it back once an empty text
            // ends its run.
            label = SceneObject::Copy(*original, &mLabel->Transform())->Get<Label>();
            Pass(2);
            label->SetText("");
            Pass(0.1);
            EXPECT_EQ(label->Anchor(), ETextAnchor::LOWER_RIGHT);
        }
}
