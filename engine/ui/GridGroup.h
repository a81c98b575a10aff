#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine
{
/// Places children in cells of one size, row after row.
class GridGroup : public LayoutGroup
{
public:
    enum class EConstraint : int32_t
    {
        FLEXIBLE, // as many columns as there is room for
        COLUMNS,
        ROWS, // column after column
    };

    const Vector2 &CellSize() const { return mCellSize; }
    void SetCellSize(const Vector2 &aSize) { Change(mCellSize, aSize); }
    const Vector2 &Spacing() const { return mSpacing; }
    void SetSpacing(const Vector2 &aSpacing) { Change(mSpacing, aSpacing); }
    EConstraint Constraint() const { return mConstraint; }
    void SetConstraint(EConstraint aConstraint) { Change(mConstraint, aConstraint); }
    /// How many columns or rows there are, as the constraint says.
    int32_t Count() const { return mCount; }
    void SetCount(int32_t aCount) { Change(mCount, std::max(aCount, 1)); }

    void Measure(int32_t aAxis) override;
    void Arrange(int32_t aAxis) override;

private:
    /// Columns and rows, with that room for columns.
    std::pair<int32_t, int32_t> Cells(float aWidth) const;

    Vector2 mCellSize{100, 100}, mSpacing{};
    EConstraint mConstraint = EConstraint::FLEXIBLE;
    int32_t mCount = 2;
};
}
