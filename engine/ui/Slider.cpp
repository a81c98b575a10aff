/*
 * Keeps a value between two limits, and places fill and handle by it. Each change goes through
 * `SetValue` to `ShowValue`, which notes what was asked for, fits it and calls `Follow`;
 * `SetValue` then tells if the fitted value is another.
 */
#include "engine/ui/Slider.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto slider = Describe<Slider, SlidingControl>("Engine.Slider")
                               .Members<&Slider::Fill, &Slider::OnChanged, &Slider::ShowValue>()
                               .Property<&Slider::Least, &Slider::SetLeast>()
                               .Property<&Slider::Most, &Slider::SetMost>()
                               .Property<&Slider::IsWhole, &Slider::SetWhole>()
                               .Property<&Slider::Value, &Slider::SetValue>();

float Slider::Fitting(float aValue) const
{
    if (mIsWhole) aValue = std::round(aValue);
    // If the limits are crossed, the least wins.
    return std::max(mLeast, std::min(aValue, mMost)); // NaN becomes the least
}

void Slider::SetLeast(float aLeast)
{
    mLeast = aLeast;
    SetValue(mWanted);
    Follow();
}

void Slider::SetMost(float aMost)
{
    mMost = aMost;
    // Fits what was asked for, not what came of it: 50 is held at 1 while that is the most, and
    // comes back once the most is 100.
    SetValue(mWanted);
    Follow();
}

void Slider::SetWhole(bool aWhole)
{
    mIsWhole = aWhole;
    SetValue(mWanted);
}

void Slider::SetValue(float aValue)
{
    const float before = mValue;
    ShowValue(aValue);
    if (mValue != before) Announce(OnChanged, mValue);
}

void Slider::ShowValue(float aValue)
{
    mWanted = aValue;
    mValue = Fitting(aValue);
    Follow();
}

void Slider::Follow()
{
    const float place = Place();
    Anchor(Fill.Get(), 0, place);
    Anchor(Handle.Get(), place, place);
}
}
