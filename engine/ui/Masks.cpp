/*
 * Has the canvas gather its contents anew whenever a mask is switched on or off, and tests
 * pointers against masks. Both kinds use the same test: whether the point lies in their rect.
 */
#include "engine/ui/Masks.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"

namespace Engine
{
static const auto rect = Describe<RectMask, UIPart>("Engine.RectMask");
static const auto mask = Describe<Mask, UIPart>("Engine.Mask").Property<&Mask::ShowsGraphic, &Mask::SetShowsGraphic>();

bool RectMask::LetsThrough(const Vector2 &aScreenPoint, const Camera *aCamera) const
{
    return ScreenPoint::IsIn(Rect(), aScreenPoint, aCamera);
}

void RectMask::OnEnable() { Canvas::GatherAnew(Owner()); }
void RectMask::OnDisable() { Canvas::GatherAnew(Owner()); }

void Mask::SetShowsGraphic(bool aShows)
{
    // Gathers only if `Store` reports a change, so setting the same value again costs little.
    if (Store(mShowsGraphic, aShows)) Canvas::GatherAnew(Owner());
}

bool Mask::LetsThrough(const Vector2 &aScreenPoint, const Camera *aCamera) const
{
    // The rect alone decides, not the shape of the graphic.
    return ScreenPoint::IsIn(Rect(), aScreenPoint, aCamera);
}

void Mask::OnEnable() { Canvas::GatherAnew(Owner()); }
void Mask::OnDisable() { Canvas::GatherAnew(Owner()); }
}
