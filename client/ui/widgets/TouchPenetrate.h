#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/PointerEvent.h"

namespace Engine
{
/// Passes the clicks on its object on to what lies below it.
class TouchPenetrate : public Component, public IPointerClick
{
public:
    /// To the first thing there alone.
    bool PenetrateOneLayer = false;

    void OnPointerClick(PointerEvent &aEvent) override;
};
}
