/*
 * Lines children up along `mAxis`. `Measure` adds up their needs along the line and takes the
 * largest across it, then hands the result on as the group's own wish. `Arrange` compares that
 * wish with the size that the group was given in the end, and shares out what is missing or left
 * over. Both go through `NeedOf`, so that they reckon with the same sizes.
 */
#include "engine/ui/LineGroup.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto line = Describe<LineGroup, LayoutGroup>("Engine.LineGroup")
                             .Property<&LineGroup::Spacing, &LineGroup::SetSpacing>()
                             .Property<&LineGroup::ControlsWidth, &LineGroup::SetControlsWidth>()
                             .Property<&LineGroup::ControlsHeight, &LineGroup::SetControlsHeight>()
                             .Property<&LineGroup::ExpandsWidth, &LineGroup::SetExpandsWidth>()
                             .Property<&LineGroup::ExpandsHeight, &LineGroup::SetExpandsHeight>();
static const auto horizontal = Describe<HorizontalGroup, LineGroup>("Engine.HorizontalGroup");
static const auto vertical = Describe<VerticalGroup, LineGroup>("Engine.VerticalGroup");

Wish LineGroup::NeedOf(const RectTransform &aChild, int32_t aAxis) const
{
    // A child that isn't controlled needs just the size it has, as least and preferred alike, so
    // it never gives way.
    Wish need{aChild.SizeDelta()[aAxis], aChild.SizeDelta()[aAxis], 0};
    if (mControls[aAxis]) need = Layout::NeedOf(aChild, aAxis);
    // At least one share, so children that wish for none still get part of the room.
    if (mExpands[aAxis]) need.Flexible = std::max(need.Flexible, 1.0f);
    return need;
}

void LineGroup::Measure(int32_t aAxis)
{
    LayoutGroup::Measure(aAxis);
    Wish total{0, 0, 0};
    for (const RectTransform *child : Children())
    {
        const Wish need = NeedOf(*child, aAxis);
        if (aAxis == mAxis)
            total = {total.Least + need.Least, total.Preferred + need.Preferred, total.Flexible + need.Flexible};
        else
            total = {std::max(total.Least, need.Least), std::max(total.Preferred, need.Preferred),
                     std::max(total.Flexible, need.Flexible)};
    }
    float more = PaddingOf(aAxis);
    // Gaps lie only between children: three of them have two. Without the check for none, the
    // unsigned size minus 1 would wrap around.
    if (aAxis == mAxis && !Children().empty()) more += mSpacing * float(Children().size() - 1);
    SetWish(aAxis, {total.Least + more, std::max(total.Preferred, total.Least) + more, total.Flexible});
}

void LineGroup::Arrange(int32_t aAxis)
{
    const float room = Room(aAxis);
    if (aAxis != mAxis)
    {
        for (size_t i = 0; i < Children().size(); ++i)
        {
            RectTransform *child = Children()[i];
            const Wish need = NeedOf(*child, aAxis);
            // In a room of 100, a child with least 20 and preferred 60 gets 60, or 100 if it is
            // flexible. With a least size of 120 it gets 120 and sticks out.
            const float size = std::max(need.Least, std::min(room, need.Flexible > 0 ? room : need.Preferred));
            const float own = mControls[aAxis] ? size : child->SizeDelta()[aAxis];
            Place(*child, aAxis, StartOf(aAxis, own), mControls[aAxis] ? size : -1);
        }
        return;
    }

    const Wish all = Wants(aAxis);
    // Padding and spacing are part of `all`, so it is compared with the whole size and not with
    // `Room`.
    const float size = Rect().Size()[aAxis], left = size - all.Preferred;
    // Between the least and the preferred sizes all give way alike; beyond, those that are flexible take their shares.
    const float part =
        all.Preferred > all.Least ? std::clamp((size - all.Least) / (all.Preferred - all.Least), 0.0f, 1.0f) : 1;
    // With a size of 200, a preferred one of 140 and flexible shares of 1 and 2, 60 are left: 20
    // for each share, thus 20 and 40 more.
    const float share = left > 0 && all.Flexible > 0 ? left / all.Flexible : 0;
    // Only when nobody takes the rest is the line aligned as a whole; otherwise it begins right
    // after the padding.
    float from =
        left > 0 && all.Flexible <= 0 ? StartOf(aAxis, all.Preferred - PaddingOf(aAxis)) : PaddingBefore(aAxis);
    for (size_t i = 0; i < Children().size(); ++i)
    {
        RectTransform *child = Children()[i];
        const Wish need = NeedOf(*child, aAxis);
        // Two children with least sizes 20 and 40 and preferred ones 60 and 80, in a size of 100:
        // `part` is (100 - 60) / (140 - 60) = 0.5, which gives them 40 and 60.
        const float given = need.Least + (need.Preferred - need.Least) * part + need.Flexible * share;
        if (mControls[aAxis]) Place(*child, aAxis, from, given);
        else Place(*child, aAxis, from + (given - child->SizeDelta()[aAxis]) * AlignmentAlong(aAxis));
        // Goes on by the size given, even if the child kept its own and was only aligned within
        // it.
        from += given + mSpacing;
    }
}
}
