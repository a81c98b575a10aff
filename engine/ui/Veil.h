#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
/// Has all graphics on its object and below drawn with one material in place of their own: without colours, say. What
/// draws itself just loses its colours.
class Veil : public Component
{
public:
    /// From now on with that one; none ends it. A text that comes later waits for the next call.
    void Show(Material *aLook);
    Ref<Material> Look;
    bool HoldsFor(const Graphic &aGraphic) const { return aGraphic.VeiledUpTo >= mChange; }

    void OnEnable() override;
    void OnDisable() override { OnEnable(); }

private:
    int32_t mChange = 0; // the number of the last one, among those of all veils
};
}
