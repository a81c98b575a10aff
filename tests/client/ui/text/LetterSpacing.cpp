/*
 * Measures how far letter spacing moves each character of a label, by comparing the layout's quads
 * before and after the spacing is set. The cases cover anchors, rounding, line breaks, tags and
 * text that doesn't fit, and a label added later than its spacing.
 */
#include "client/ui/text/LetterSpacing.h"

#include "engine/ui/Label.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;
using Quillmark::UI::LetterSpacing;

namespace
{
class Spacings : public ScriptDesk
{
protected:
    /// How far each character moves to the right.
    std::vector<float> Move(const std::string &aText, ETextAnchor aAnchor, float aSpacing)
    {
        auto *spacing = AddPart<LetterSpacing>({0, 0}, {200, 60});
        auto *label = spacing->Owner().Add<Label>();
        label->SetText(aText);
        label->SetSize(20);
        label->SetAnchor(aAnchor);
        // This has to be a copy, since the layout is read again after the spacing has changed it.
        const std::vector<Quad> before = label->Layout().Quads();
        spacing->SetSpacing(aSpacing);
        Frame::Run(0.02);
        std::vector<float> moves;
        for (size_t i = 0; i < before.size(); ++i)
            moves.push_back(label->Layout().Quads()[i][0].Position.x - before[i][0].Position.x);
        // Switching the part off must bring the first character back without another frame.
        spacing->SetEnabled(false);
        EXPECT_EQ(label->Layout().Quads()[0][0].Position, before[0][0].Position);
        return moves;
    }
};
}

TEST_F(Spacings, FollowTheirLabelWheneverItComes)
{
    AddFor("spacing", R"({ "rect": { "SizeDelta": [200, 60] }, "components": [
        { "type": "Quillmark.UI.LetterSpacing", "spacing": 10 }] })",
           "Quillmark.UI.LetterSpacing");
    // At size 20 a spacing of 10 adds 2 for each gap, and the four gaps in "abcde" make 8.
    Run(R"lua(
        assert(spacing.MaxLineOffset == 0)
        local label = spacing.Owner:Add(Engine.Label)
        label.Size, label.Text = 20, "abcde"
        spacing:RecalculateMaxSpacing()
        spacing:RecheckSpacing()
        assert(spacing.MaxLineOffset == 8))lua");
}

TEST_F(Spacings, KeepEachLineInItsPlace)
{
    using Moves = std::vector<float>;
    EXPECT_EQ(Move("abcde", ETextAnchor::UPPER_LEFT, 10), Moves({0, 2, 4, 6, 8}));
    // Here a gap is 7 * 20 / 100 = 1.4, so the moves 1.4, 2.8, 4.2 and 5.6 become 1, 3, 4 and 6.
    EXPECT_EQ(Move("abcde", ETextAnchor::UPPER_LEFT, 7), Moves({0, 1, 3, 4, 6}))
        << "beside whole pixels, all is blurred";
    // The line grows by 8, so it begins 4 further left.
    EXPECT_EQ(Move("abcde", ETextAnchor::UPPER_CENTER, 10), Moves({-4, -2, 0, 2, 4}));
    // "abc" grows by 4 and shifts left by as much. The line break counts as a fourth character, at
    // 6 - 4 = 2, and "d" has no gap.
    EXPECT_EQ(Move("abc\nd", ETextAnchor::UPPER_RIGHT, 10), Moves({-4, -2, 0, 2, 0}));
    // Characters of tags have quads too but add no gap, so "b" moves by a single step.
    EXPECT_EQ(Move("<b>ab</b>", ETextAnchor::UPPER_LEFT, 10), Moves({0, 0, 0, 0, 2, 4, 4, 4, 4}));
    // Moves(6) is six zeros: the quads end with the second line break, and none of them moves.
    EXPECT_EQ(Move("ab\ncd\nef", ETextAnchor::UPPER_LEFT, 10), Moves(6)) << "lines were left out";
}
