/*
 * Lets the plain slider handle the release first, then calls the script's function, unless that is
 * gone.
 */
#include "client/ui/widgets/QuillSlider.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<QuillSlider, Slider>("Engine.QuillSlider")
                                    .Members<&QuillSlider::onPointerUpFunc, &QuillSlider::OnPointerUp>();

void QuillSlider::OnPointerUp(PointerEvent &aEvent)
{
    Slider::OnPointerUp(aEvent);
    const Delegate<void()> told = onPointerUpFunc; // it may be set anew by itself
    if (!told.IsGone()) told();
}
}
