/*
 * Keeps wishes that are set by hand, one `Wish` for each axis: 0 holds the widths, 1 the heights.
 * `Layout::WishOf` asks for them through `Wants` and weighs them by `WishPriority`, while
 * `LayoutGroup::Measure` reads `IgnoresLayout` to leave the object out.
 */
#pragma once

#include "engine/ui/UIPart.h"

namespace Engine
{
/// Says what its object wishes for, in place of other components on it. Below 0: what they say.
class LayoutElement : public UIPart
{
public:
    float MinWidth() const { return mWishes[0].Least; }
    void SetMinWidth(float aWidth) { Change(mWishes[0].Least, aWidth); }
    float MinHeight() const { return mWishes[1].Least; }
    void SetMinHeight(float aHeight) { Change(mWishes[1].Least, aHeight); }
    float PreferredWidth() const { return mWishes[0].Preferred; }
    void SetPreferredWidth(float aWidth) { Change(mWishes[0].Preferred, aWidth); }
    float PreferredHeight() const { return mWishes[1].Preferred; }
    void SetPreferredHeight(float aHeight) { Change(mWishes[1].Preferred, aHeight); }
    float FlexibleWidth() const { return mWishes[0].Flexible; }
    void SetFlexibleWidth(float aShare) { Change(mWishes[0].Flexible, aShare); }
    float FlexibleHeight() const { return mWishes[1].Flexible; }
    void SetFlexibleHeight(float aShare) { Change(mWishes[1].Flexible, aShare); }
    /// The group above leaves it where it is.
    bool IgnoresLayout() const { return mIgnoresLayout; }
    void SetIgnoresLayout(bool aIgnores) { Change(mIgnoresLayout, aIgnores); }

    // The axis must be 0 or 1; `Layout::WishOf` checks that before it asks.
    Wish Wants(int32_t aAxis) const override { return mWishes[aAxis]; }
    // Beats parts with a priority below 1, field by field; among several at 1, the larger wish
    // counts.
    int32_t WishPriority() const override { return 1; }

private:
    Wish mWishes[2];
    bool mIgnoresLayout = false;
};
}
