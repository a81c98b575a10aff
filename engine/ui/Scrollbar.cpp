/*
 * Keeps a position and a handle size, and moves the handle when either changes; only a new
 * position is announced to listeners, after the handle has moved.
 */
#include "engine/ui/Scrollbar.h"

#include "engine/core/AsPart.h"
#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto scrollbar = Describe<Scrollbar, SlidingControl>("Engine.Scrollbar")
                                  .Members<&Scrollbar::OnChanged>()
                                  .Property<&Scrollbar::Size, &Scrollbar::SetSize>()
                                  .Property<&Scrollbar::Value, &Scrollbar::SetValue>();

void Scrollbar::SetValue(float aValue)
{
    const float value = AsPart(aValue);
    if (!Store(mValue, value)) return;
    Follow();
    Announce(OnChanged, value);
}

void Scrollbar::SetSize(float aSize)
{
    if (Store(mSize, std::clamp(aSize, 0.0f, 1.0f))) Follow();
}

void Scrollbar::Follow()
{
    // At size 0.2, value 0.5 spans 0.4 to 0.6, and value 1 ends at 1.
    const float from = mValue * (1 - mSize);
    Anchor(Handle.Get(), from, from + mSize);
}
}
