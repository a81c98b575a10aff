/*
 * Passes a spacing on to the label of the same object and tells how much wider its lines can get
 * by it. The label is looked up anew on each use, so it may be missing, or be added later. Arrange
 * hands over the value, and OnDisable takes it back.
 */
#include "client/ui/text/LetterSpacing.h"

#include "engine/core/Describe.h"
#include "engine/ui/Label.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<LetterSpacing, UIPart>("Quillmark.UI.LetterSpacing")
                                    .Property<&LetterSpacing::Spacing, &LetterSpacing::SetSpacing>("spacing")
                                    .Derived<&LetterSpacing::MaxLineOffset>()
                                    .Members<&LetterSpacing::RecalculateMaxSpacing, &LetterSpacing::RecheckSpacing>();

float LetterSpacing::MaxLineOffset() const
{
    auto *label = Owner().Get<Label>();
    if (!label) return 0;
    // Starting at 1 makes the result 0 for a label without letters, instead of one gap too few.
    std::ptrdiff_t most = 1;
    const TextLayout &layout = label->Layout();
    for (const TextLayout::Line &line : layout.Lines())
    {
        const auto begin = layout.Characters().begin();
        most = std::max(most, std::count_if(begin + line.Begin, begin + line.End,
                                            [](const TextLayout::Character &aLetter) { return aLetter.Width > 0; }));
    }
    // Gaps lie between letters, hence one less than there are letters with a width. Five letters
    // of size 20 with a spacing of 10 give 10 * 20 / 100 * 4 = 8.
    return mSpacing * label->Size() / 100 * float(most - 1);
}

void LetterSpacing::Arrange(int32_t)
{
    if (auto *label = Owner().Get<Label>()) label->SetLetterSpacing(mSpacing);
}

void LetterSpacing::OnDisable()
{
    UIPart::OnDisable();
    // The label outlives this part's being active, so it has to be told to go back to its normal
    // spacing.
    if (auto *label = Owner().Get<Label>()) label->SetLetterSpacing(0);
}
}
