/*
 * Sets one alpha on a small tree of graphics through its root and checks that colours keep their
 * other channels, that inactive children are left out unless asked for, and that switching the
 * component off shows all at 1 until it is on again.
 */
#include "client/ui/widgets/UIAlphaBatchCtrl.h"
#include "engine/ui/Label.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;
using Quillmark::Framework::UI::UIAlphaBatchCtrl;

TEST_F(Desk, GivesAllBelowOneAlpha)
{
    Image *own = AddImage({0, 0}, {40, 40}, {1, 0, 0, 1});
    auto *text = AddPart<Label>({0, 0}, {40, 40}, &own->Transform());
    Image *hidden = AddImage({0, 0}, {40, 40}, {0, 1, 0, 1}, &own->Transform());
    hidden->Owner().SetActive(false);
    auto *batch = own->Owner().Add<UIAlphaBatchCtrl>();
    const auto expect = [&](float aOwn, float aHidden)
    {
        EXPECT_EQ(own->Color(), Color(1, 0, 0, aOwn));
        EXPECT_EQ(text->Color().a, aOwn);
        EXPECT_EQ(hidden->Color(), Color(0, 1, 0, aHidden));
    };
    batch->SetAlpha(0.5f);
    expect(0.5f, 1);
    batch->ContainsInactive = true;
    // The alpha replaces the last one instead of multiplying it: 0.25, not 0.5 * 0.25.
    batch->SetAlpha(0.25f);
    expect(0.25f, 0.25f);
    batch->SetEnabled(false);
    expect(1, 1);
    batch->SetEnabled(true);
    expect(0.25f, 0.25f);
}
