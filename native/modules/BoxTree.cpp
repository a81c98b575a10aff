/*
 * Sorts `Boxes` in place into ranges, halved until eight or fewer boxes are left, and keeps the
 * box around each range in `mNodes`, where `Visit` finds it by the same halving; so changed boxes
 * need a new `Build`.
 */
#include "native/modules/BoxTree.h"

namespace Native
{
void BoxTree::Build()
{
    mNodes.clear();
    if (!Boxes.empty()) Build({0, 0, Boxes.size()});
}

void BoxTree::Build(const Branch &aBranch)
{
    Box around = Boxes[aBranch.First];
    for (size_t i = aBranch.First; i < aBranch.End; ++i)
    {
        around.Least = glm::min(around.Least, Boxes[i].Least);
        around.Greatest = glm::max(around.Greatest, Boxes[i].Greatest);
    }
    // The left branch is built first and may have gone deeper: once nodes 3 and 4 are made, node 2
    // must not shrink the array.
    if (mNodes.size() <= aBranch.Node) mNodes.resize(aBranch.Node + 1);
    mNodes[aBranch.Node] = around;
    // The order is complete in leaves and between them, so that it does not depend on how the library sorts.
    if (aBranch.IsLeaf())
    {
        std::sort(Boxes.begin() + long(aBranch.First), Boxes.begin() + long(aBranch.End),
                  [](const Box &aLeft, const Box &aRight) { return aLeft.Thing < aRight.Thing; });
        return;
    }

    const glm::dvec2 size = around.Greatest - around.Least;
    const int axis = size.x > size.y ? 0 : 1;
    const auto isBefore = [axis](const Box &aLeft, const Box &aRight)
    {
        // Twice the centre, which orders the boxes just as well.
        const double left = aLeft.Least[axis] + aLeft.Greatest[axis],
                     right = aRight.Least[axis] + aRight.Greatest[axis];
        return left < right || (left == right && aLeft.Thing < aRight.Thing);
    };
    const Branch left = aBranch.Left();
    std::nth_element(Boxes.begin() + long(left.First), Boxes.begin() + long(left.End),
                     Boxes.begin() + long(aBranch.End), isBefore);
    Build(left);
    Build(aBranch.Right());
}
}
