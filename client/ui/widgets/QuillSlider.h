#pragma once

#include "engine/ui/Slider.h"

namespace Engine
{
/// A slider that tells scripts when the player has let go of it: to save what was set, say.
class QuillSlider : public Slider
{
public:
    Delegate<void()> onPointerUpFunc;

    bool TakesPointer() const override { return Slider::TakesPointer() || onPointerUpFunc; }
    void OnPointerUp(PointerEvent &aEvent) override;
};
}
