#include "client/ui/text/LetterSpacing.h"

#include "engine/core/Describe.h"
#include "engine/ui/Label.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<LetterSpacing, UIPart>("Quillmark.UI.LetterSpacing")
                                    .Property<&LetterSpacing::Spacing, &LetterSpacing::SetSpacing>("spacing")
                                    .Derived<&LetterSpacing::MaxLineOffset>();

float LetterSpacing::MaxLineOffset() const
{
    auto *label = Owner().Get<Label>();
    if (!label) return 0;
    float most = 0;
    const TextLayout &layout = label->Layout();
    for (const TextLayout::Line &line : layout.Lines())
    {
        const auto begin = layout.Characters().begin();
        const auto letters =
            std::count_if(begin + line.Begin, begin + line.End,
                          [](const TextLayout::Character &aCharacter) { return aCharacter.Width > 0; });
        most = std::max(most, mSpacing * label->Size() / 100 * float(letters - 1));
    }
    return most;
}

void LetterSpacing::Arrange(int32_t)
{
    if (auto *label = Owner().Get<Label>()) label->SetLetterSpacing(mSpacing);
}

void LetterSpacing::OnDisable()
{
    UIPart::OnDisable();
    if (auto *label = Owner().Get<Label>()) label->SetLetterSpacing(0);
}
}
