/*
 * Lays children out in equal cells, in two passes per axis: Measure says how much room the grid
 * wishes for, Arrange puts the children there. Both take columns and rows from Cells with the room
 * along x, so they agree on the grid. With a flexible constraint the rows, and so the height,
 * follow from the width, which has to be known first.
 */
#include "engine/ui/GridGroup.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto constraints =
    Describe<GridGroup::EConstraint>("Engine.GridGroup.EConstraint")
        .Members<GridGroup::EConstraint::FLEXIBLE, GridGroup::EConstraint::COLUMNS, GridGroup::EConstraint::ROWS>();
static const auto grid = Describe<GridGroup, LayoutGroup>("Engine.GridGroup")
                             .Property<&GridGroup::CellSize, &GridGroup::SetCellSize>()
                             .Property<&GridGroup::Spacing, &GridGroup::SetSpacing>()
                             .Property<&GridGroup::Constraint, &GridGroup::SetConstraint>()
                             .Property<&GridGroup::Count, &GridGroup::SetCount>();

std::pair<int32_t, int32_t> GridGroup::Cells(float aWidth) const
{
    const auto count = std::max(int32_t(Children().size()), 1);
    // Rounds up: 7 children in 3 columns need 6 / 3 + 1 = 3 rows. An empty grid counts as one
    // child and gets one row.
    const auto need = [&](int32_t aOthers) { return (count - 1) / aOthers + 1; };
    if (mConstraint == EConstraint::COLUMNS) return {mCount, need(mCount)};
    if (mConstraint == EConstraint::ROWS) return {need(mCount), mCount};
    const float step = mCellSize.x + mSpacing.x;
    // The last cell has no gap after it, hence the added spacing: cells of 100 with gaps of 10 in
    // 320 give 330 / 110 = 3 columns. The small addition keeps rounding from losing the third.
    const float fitting = std::max(1.0f, (aWidth + mSpacing.x + 0.001f) / step); // also if it is NaN
    // Compared as floats before the conversion, so that a huge quotient doesn't overflow the
    // integer.
    const int32_t columns = step > 0 && fitting < float(count) ? int32_t(fitting) : count;
    return {columns, need(columns)};
}

void GridGroup::Measure(int32_t aAxis)
{
    LayoutGroup::Measure(aAxis);
    const auto [columns, rows] = Cells(Room(0));
    const auto size = [&](int32_t aCount)
    { return float(aCount) * (mCellSize[aAxis] + mSpacing[aAxis]) - mSpacing[aAxis] + PaddingOf(aAxis); };
    const int32_t count = aAxis == 0 ? columns : rows;
    if (aAxis == 1 || mConstraint != EConstraint::FLEXIBLE) return SetWish(aAxis, {size(count), size(count), -1});
    // Left to itself, it is as good as square.
    const auto square = int32_t(std::ceil(std::sqrt(float(Children().size()))));
    // Ten children ask for 4 columns, but can do with one.
    SetWish(aAxis, {size(1), size(std::max(square, 1)), -1});
}

void GridGroup::Arrange(int32_t aAxis)
{
    const auto [columns, rows] = Cells(Room(0));
    const bool goesDown = mConstraint == EConstraint::ROWS;
    // Columns without children don't count, so that 3 children in 5 columns are aligned as a block
    // of 3.
    const int32_t count = std::min(aAxis == 0 ? columns : rows, int32_t(Children().size()));
    const float step = mCellSize[aAxis] + mSpacing[aAxis];
    const float start = StartOf(aAxis, float(count) * step - mSpacing[aAxis]);
    for (int32_t i = 0; i < std::ssize(Children()); ++i)
    {
        // Child 4 is in column 1, row 1 with three columns, but in column 2, row 0 when it goes
        // down two rows.
        const int32_t column = goesDown ? i / rows : i % columns, row = goesDown ? i % rows : i / columns;
        Place(*Children()[size_t(i)], aAxis, start + float(aAxis == 0 ? column : row) * step, mCellSize[aAxis]);
    }
}
}
