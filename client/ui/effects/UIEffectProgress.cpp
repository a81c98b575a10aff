/*
 * Keeps a progress between 0 and 1 and sizes the window rect from the own rect by it, along one
 * axis.
 */
#include "client/ui/effects/UIEffectProgress.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description = Describe<UIEffectProgress, Component>("Quillmark.Framework.UI.UIEffectProgress")
                                    .Members<&UIEffectProgress::mProgressRectTrans, &UIEffectProgress::mHorizontal,
                                             &UIEffectProgress::mProgress, &UIEffectProgress::UpdateViewport>()
                                    .Alias<&UIEffectProgress::mProgressRectTrans>("ProgressRectTrans")
                                    .Alias<&UIEffectProgress::mHorizontal>("Horizontal")
                                    .Derived<&UIEffectProgress::Progress, &UIEffectProgress::SetProgress>();

void UIEffectProgress::SetProgress(float aProgress)
{
    if (aProgress == mProgress) return;
    // 1.5 becomes 1, and -0.2 becomes 0.
    mProgress = aProgress > 0 ? std::min(aProgress, 1.f) : 0; // also of what is no number
    UpdateViewport();
}

void UIEffectProgress::UpdateViewport()
{
    const RectTransform *own = Transform().AsRect();
    if (!own || !mProgressRectTrans) return;
    const Vector2 &size = own->SizeDelta();
    // With an own size of 200 by 20 and a progress of 0.25, the window is 50 by 20 if horizontal,
    // otherwise 200 by 5. It is reckoned from the own size each time, so changes don't add up.
    mProgressRectTrans->SetSizeDelta(size * (mHorizontal ? Vector2(mProgress, 1) : Vector2(1, mProgress)));
}
}
