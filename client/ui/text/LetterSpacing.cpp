#include "client/ui/text/LetterSpacing.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<LetterSpacing, MeshEffect>("Quillmark.UI.LetterSpacing")
                                    .Property<&LetterSpacing::Spacing, &LetterSpacing::SetSpacing>("spacing")
                                    .Derived<&LetterSpacing::MaxLineOffset>();

namespace
{
/// Tags and line breaks have no width.
auto CountLetters(const TextLayout &aLayout, const TextLayout::Line &aLine)
{
    const auto begin = aLayout.Characters().begin();
    return std::count_if(begin + aLine.Begin, begin + aLine.End,
                         [](const TextLayout::Character &aCharacter) { return aCharacter.Width > 0; });
}
}

void LetterSpacing::SetSpacing(float aSpacing)
{
    if (Store(mSpacing, aSpacing)) MarkMesh();
}

float LetterSpacing::MaxLineOffset() const
{
    auto *label = Owner().Get<Label>();
    if (!label) return 0;
    float most = 0;
    const TextLayout &layout = label->Layout();
    for (const TextLayout::Line &line : layout.Lines())
        most = std::max(most, mSpacing * label->Size() / 100 * float(CountLetters(layout, line) - 1));
    return most;
}

void LetterSpacing::Change(UIMesh &aMesh, bool)
{
    const auto *label = Owner().Get<Label>();
    if (!label || mSpacing == 0) return;
    const TextLayout &layout = label->LastLayout();
    const size_t count = layout.Quads().size();
    if (count == 0) return;
    const bool isCut = layout.Characters().back().Byte < label->Label::Text().size();
    if (isCut) return; // where lines were left out, the others keep their places

    const float step = mSpacing * label->Size() / 100, anchor = float(int(label->Anchor()) % 3) / 2;
    std::vector<float> shifts(count);
    for (const TextLayout::Line &line : layout.Lines())
    {
        float shift = -anchor * step * float(CountLetters(layout, line) - 1);
        for (auto i = size_t(line.Begin); i < size_t(line.End); ++i)
        {
            shifts[i] = shift;
            if (layout.Characters()[i].Width > 0) shift += step;
        }
    }
    // Shadows have put copies of all letters behind them.
    for (size_t i = 0; i < aMesh.Vertices.size(); ++i) aMesh.Vertices[i].Position.x += shifts[i / 4 % count];
}
}
