/*
 * Writes the least or preferred size that the layout reports into the object's rectangle, one axis
 * per call of Fit; setting a mode only marks the layout, and Fit brings the new size.
 */
#include "engine/ui/ContentFitter.h"

#include "engine/core/Describe.h"
#include "engine/ui/Layout.h"

namespace Engine
{
static const auto fits =
    Describe<ContentFitter::EFit>("Engine.ContentFitter.EFit")
        .Members<ContentFitter::EFit::NONE, ContentFitter::EFit::LEAST, ContentFitter::EFit::PREFERRED>();
static const auto fitter = Describe<ContentFitter, UIPart>("Engine.ContentFitter")
                               .Property<&ContentFitter::Width, &ContentFitter::SetWidth>()
                               .Property<&ContentFitter::Height, &ContentFitter::SetHeight>();

void ContentFitter::SetWidth(EFit aFit)
{
    if (Store(mFits[0], aFit)) MarkLayout();
}

void ContentFitter::SetHeight(EFit aFit)
{
    if (Store(mFits[1], aFit)) MarkLayout();
}

void ContentFitter::Fit(int32_t aAxis)
{
    if (mFits[aAxis] == EFit::NONE) return;
    const Wish need = Layout::NeedOf(Rect(), aAxis);
    Vector2 size = Rect().Size();
    size[aAxis] = mFits[aAxis] == EFit::LEAST ? need.Least : need.Preferred;
    // OnResized marks the layout again, so a size that is already right is not written.
    if (size != Rect().Size()) Rect().SetSize(size);
}
}
