#pragma once

#include "engine/ui/UIPart.h"

namespace Engine
{
/// Settles sizes and places that depend on each other: once a frame, for what has changed.
class Layout
{
public:
    /// Of all components on the rect's object, along an axis: those that count most, and of them the largest.
    static Wish WishOf(const RectTransform &aRect, int32_t aAxis);
    /// As `WishOf`, with 0 where nothing is wished; the preferred size is never below the least one.
    static Wish NeedOf(const RectTransform &aRect, int32_t aAxis);

    /// To be arranged again with the next frame, from the outermost object that it has an effect on.
    static void Mark(RectTransform &aRect);
    /// The rect and all below it, now.
    static void Arrange(RectTransform &aRect);
    /// All that is marked, now.
    static void ArrangeMarked();
};
}
