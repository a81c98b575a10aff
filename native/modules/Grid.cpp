/*
 * Keeps the cost of each cell in one array with a blocked border. `SetCost` also counts the cells
 * of each cost, so that `LeastCost` need not scan the map. `Straighten` thins out a way, asking
 * `CanSee` whether a line stays on cells that cost no more.
 */
#include "native/modules/Grid.h"

#include <algorithm>
#include <cstdlib>

namespace Native
{
Grid::Grid(int32_t aWidth, int32_t aHeight)
    : mWidth(aWidth), mHeight(aHeight), mCosts(size_t(aWidth + 1) * size_t(aHeight + 2) + 1, BLOCKED)
{
    // `SetCost` takes each cell from its old count, so all start out counted as blocked; the
    // border is not counted.
    mCounts[BLOCKED] = uint32_t(aWidth * aHeight);
    SetCost({1, 1}, {aWidth, aHeight}, 1);
}

// The corners must be in order and inside the map, or the counts no longer add up.
void Grid::SetCost(const Cell &aFirst, const Cell &aLast, uint8_t aCost)
{
    for (int32_t y = aFirst.Y; y <= aLast.Y; ++y)
    {
        uint8_t *row = &mCosts[IndexOf({0, y})];
        for (int32_t x = aFirst.X; x <= aLast.X; ++x)
        {
            --mCounts[row[x]];
            row[x] = aCost;
        }
    }
    mCounts[aCost] += uint32_t((aLast.X - aFirst.X + 1) * (aLast.Y - aFirst.Y + 1));
}

uint8_t Grid::LeastCost() const
{
    const auto least = std::find_if(mCounts.begin() + 1, mCounts.end(), [](uint32_t aCount) { return aCount > 0; });
    return least == mCounts.end() ? 1 : uint8_t(least - mCounts.begin());
}

std::vector<Cell> Grid::Straighten(const std::vector<Cell> &aWay) const
{
    if (aWay.empty()) return {};
    std::vector<Cell> points{aWay.front()};
    const size_t last = aWay.size() - 1;
    for (size_t from = 0, end = 0; from < last;)
    {
        // Only where the whole stretch costs the same is a shorter line sure to be no dearer.
        const uint8_t cost = Cost(aWay[from]);
        for (end = std::max(end, from); end < last && Cost(aWay[end + 1]) == cost;) ++end;

        // Feels its way along in strides, longer and longer, then shorter again.
        size_t to = from + 1, stride = 1;
        // With `from` at 0 and 10 the last place in sight, `to` goes 1, 2, 4, 8, fails at 16 and
        // 12, then reaches 10.
        const auto advance = [&]
        {
            const bool isSeen = to + stride <= end && CanSee(aWay[from], aWay[to + stride], cost);
            if (isSeen) to += stride;
            return isSeen;
        };
        while (advance()) stride *= 2;
        while (stride /= 2) advance();
        points.push_back(aWay[from = to]);
    }
    return points;
}

bool Grid::CanSee(const Cell &aFrom, const Cell &aTo, uint8_t aGreatestCost) const
{
    const int32_t width = std::abs(aTo.X - aFrom.X), height = std::abs(aTo.Y - aFrom.Y);
    const int32_t stepX = aTo.X > aFrom.X ? 1 : -1, stepY = aTo.Y > aFrom.Y ? 1 : -1;
    Cell cell = aFrom;
    // For 2 columns and 1 row, `order` is -1, 1, -3: a step in x, in y, in x.
    for (int32_t x = 0, y = 0; x < width || y < height;)
    {
        // Which border of the cell the line meets first: with the next column, the next row, or their corner.
        const int32_t order = (2 * x + 1) * height - (2 * y + 1) * width;
        // Through a corner the line steps both ways at once; one blocked cell beside it is enough
        // to stop it.
        if (order == 0 && (Cost({cell.X + stepX, cell.Y}) == BLOCKED || Cost({cell.X, cell.Y + stepY}) == BLOCKED))
            return false;
        if (order <= 0) ++x, cell.X += stepX;
        if (order >= 0) ++y, cell.Y += stepY;
        const uint8_t cost = Cost(cell);
        if (cost == BLOCKED || cost > aGreatestCost) return false;
    }
    return true;
}
}
