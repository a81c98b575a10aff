/*
 * Numbers each call of `Show` and stamps the graphics below with it, by which `HoldsFor` knows
 * those that were there.
 */
#include "engine/ui/Veil.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<Veil, Component>("Engine.Veil").Members<&Veil::Look>();

void Veil::Show(Material *aLook)
{
    static int32_t changes = 0;
    mChange = ++changes;
    const Ref<Material> before = std::exchange(Look, aLook);
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true))
    {
        // All veils share one count, so a later call of another veil only raises the stamp, and
        // this one still holds.
        graphic->VeiledUpTo = std::max(graphic->VeiledUpTo, mChange);
        if (before && graphic->Material() == before.Get()) graphic->SetMaterial(nullptr); // as some templates have it
    }
    Canvas::GatherAnew(Owner());
}

void Veil::OnDestroy()
{
    if (Look) Canvas::GatherAnew(Owner());
}
}
