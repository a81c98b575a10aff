#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{
/// Has all graphics on its object and below drawn with one material in place of their own: without colours, say. What
/// draws itself just loses its colours. Whether it is switched on itself doesn't matter: games rely on that.
class Veil : public Component
{
public:
    /// From now on with that one; none ends it. A text that comes later waits for the next call.
    void Show(Material *aLook);
    Ref<Material> Look;
    bool HoldsFor(const Graphic &aGraphic) const { return aGraphic.VeiledUpTo >= mChange; }

    void OnDestroy() override;

private:
    int32_t mChange = 0; // the number of the last one, among those of all veils
};
}
