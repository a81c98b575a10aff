/*
 * Holds what groups share: the list of children to place, and the sums that turn padding and
 * alignment into positions. `Measure` has to run for axis 0 before a derived class goes through
 * `Children`, as the list then serves both axes and the placing.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/core/Describe.h"
#include "engine/ui/LayoutElement.h"

namespace Engine
{
static const auto padding = Describe<Padding>("Engine.Padding")
                                .Constructor<>()
                                .Constructor<int32_t, int32_t, int32_t, int32_t>()
                                .Members<&Padding::Left, &Padding::Right, &Padding::Top, &Padding::Bottom>();
static const auto group = Describe<LayoutGroup, UIPart>("Engine.LayoutGroup")
                              .Property<&LayoutGroup::Padding, &LayoutGroup::SetPadding>()
                              .Property<&LayoutGroup::Alignment, &LayoutGroup::SetAlignment>();

void LayoutGroup::Measure(int32_t aAxis)
{
    if (aAxis != 0) return; // both axes have the same children
    mChildren.clear();
    for (Engine::Transform *child : Transform().Children())
    {
        const auto *own = child->Owner().Get<LayoutElement>();
        // A `LayoutElement` that is switched off can't take its object out of the group.
        const bool isLeftOut = own && own->IsActive() && own->IgnoresLayout();
        if (child->AsRect() && child->Owner().Active() && !isLeftOut) mChildren.push_back(child->AsRect());
    }
}

float LayoutGroup::PaddingOf(int32_t aAxis) const
{
    const auto [left, right, top, bottom] = mPadding;
    return aAxis == 0 ? float(left) + float(right) : float(top) + float(bottom);
}

float LayoutGroup::AlignmentAlong(int32_t aAxis) const
{
    // Gives 0, 0.5 or 1 from the anchor's number: 5 makes 1 across (5 % 3 = 2) and 0.5 down (5 / 3
    // = 1).
    return float(aAxis == 0 ? int(mAlignment) % 3 : int(mAlignment) / 3) / 2;
}

float LayoutGroup::StartOf(int32_t aAxis, float aSize) const
{
    // With a size of 200 and paddings of 10 and 30, the room is 160; something 100 wide at
    // alignment 0.5 begins at 10 + 60 * 0.5 = 40.
    return PaddingBefore(aAxis) + (Room(aAxis) - aSize) * AlignmentAlong(aAxis);
}

void LayoutGroup::Place(RectTransform &aChild, int32_t aAxis, float aFrom, float aSize)
{
    aChild.Inset(aAxis == 0 ? EEdge::LEFT : EEdge::TOP, aFrom, aSize < 0 ? aChild.SizeDelta()[aAxis] : aSize);
}
}
