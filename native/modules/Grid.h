#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Native
{
/// Counted from 1, as scripts do.
struct Cell
{
    int32_t X = 1, Y = 1;

    bool operator==(const Cell &) const = default;
};

/// A map of cells, each either blocked or with a cost for entering it.
class Grid
{
public:
    static constexpr uint8_t BLOCKED = 0;
    static constexpr int32_t GREATEST_SIDE = 1 << 14;
    static constexpr int32_t MOST_CELLS = 1 << 24;

    /// Every cell costs 1.
    Grid(int32_t aWidth, int32_t aHeight);

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }
    bool Has(const Cell &aCell) const
    {
        return aCell.X >= 1 && aCell.X <= mWidth && aCell.Y >= 1 && aCell.Y <= mHeight;
    }

    /// For all cells from one corner to the other.
    void SetCost(const Cell &aFirst, const Cell &aLast, uint8_t aCost);
    uint8_t Cost(const Cell &aCell) const { return mCosts[IndexOf(aCell)]; }
    /// Of all cells that are not blocked.
    uint8_t LeastCost() const;

    /// Leaves out the points of a way that one can walk past in a straight line, at no greater cost.
    std::vector<Cell> Straighten(const std::vector<Cell> &aWay) const;

    /// Places of cells in arrays. Each row has a blocked cell before and after it, and there is a blocked row at both
    /// ends, so that neighbours need no look at the borders.
    uint32_t IndexOf(const Cell &aCell) const { return uint32_t(aCell.Y * Stride() + aCell.X); }
    Cell CellAt(uint32_t aIndex) const { return {int32_t(aIndex) % Stride(), int32_t(aIndex) / Stride()}; }
    uint8_t CostAt(uint32_t aIndex) const { return mCosts[aIndex]; }
    int32_t Stride() const { return mWidth + 1; }
    size_t Size() const { return mCosts.size(); }

private:
    bool CanSee(const Cell &aFrom, const Cell &aTo, uint8_t aGreatestCost) const;

    int32_t mWidth, mHeight;
    std::vector<uint8_t> mCosts;
    /// How many cells have each cost.
    std::array<uint32_t, 256> mCounts{};
};
}
