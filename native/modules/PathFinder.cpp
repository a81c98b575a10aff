/*
 * Finds the cheapest ways over a grid. Search takes cells from a queue in the order of cost so far
 * plus estimate, Spread tries the steps out of each, and Reach notes a cheaper way to a cell and
 * queues it. WayTo then follows the noted steps back from the goal. They share mNodes, where an
 * entry counts only if it bears the number of the present search, so WayTo must come after the
 * Search whose result it reads.
 */
#include "native/modules/PathFinder.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace Native
{
namespace
{
// Lengths in whole numbers, with the root of 2 right to a ten-thousandth.
constexpr uint64_t STRAIGHT = 70, ASLANT = 99;
// A step adds at most 99 * 255 = 25245 to the cost and can raise the estimate by as much, 50490
// together.
static_assert(2 * ASLANT * UINT8_MAX < BucketQueue::RANGE, "a step may change cost and estimate by so much");

/// A slanting step lies between the straight ones four places before it and three places before it.
constexpr Cell STEPS[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
// This is 8, one past the last step. It marks the cell where a search began and still fits the
// four bits of Node::Step.
constexpr size_t NO_STEP = std::size(STEPS);
}

// Map is declared before mNodes, so its size is known here. The nodes start with search number 0,
// which Search doesn't use.
PathFinder::PathFinder(int32_t aWidth, int32_t aHeight, bool aIsAslant)
    : Map(aWidth, aHeight), mIsAslant(aIsAslant), mNodes(Map.Size())
{
}

std::optional<PathFinder::Way> PathFinder::Find(const Cell &aFrom, const Cell &aTo)
{
    // A blocked goal can't be entered, so a search would only go through all that can be reached.
    // Where the way also begins there, no cell is entered and the way is that one cell.
    if (Map.Cost(aTo) == Grid::BLOCKED && aFrom != aTo) return {};
    if (!Search(aFrom, aTo)) return {};
    return WayTo(aTo);
}

PathFinder::Way PathFinder::FindNearest(const Cell &aFrom, const Cell &aTo)
{
    // Nearly always the nearest cell that is not blocked can be reached. If not, the search has been everywhere.
    Cell nearest = Nearest(aTo, aFrom, [&](uint32_t aIndex) { return Map.CostAt(aIndex) != Grid::BLOCKED; });
    // A failed search has emptied its queue, so the nodes it marked already hold the ways to them,
    // and no second search is needed.
    if (!Search(aFrom, nearest))
        nearest = Nearest(aTo, aFrom, [&](uint32_t aIndex) { return mNodes[aIndex].Search == mSearch; });
    return WayTo(nearest);
}

bool PathFinder::Search(const Cell &aFrom, const Cell &aTo)
{
    // Raising the number makes all older nodes invalid at once. After 65535 it wraps to 0, and old
    // marks could pass for new ones, so the nodes are wiped and counting begins again at 1.
    if (++mSearch == 0)
    {
        std::ranges::fill(mNodes, Node{});
        mSearch = 1;
    }
    mLeastCost = Map.LeastCost();
    mOpen.Clear(Estimate(aFrom, aTo));
    const uint32_t to = Map.IndexOf(aTo);
    Reach(Map.IndexOf(aFrom), aFrom, aTo, 0, NO_STEP);
    for (uint32_t index; mOpen.Pop(index);)
    {
        if (mNodes[index].IsDone) continue; // found again at a lower cost since
        mNodes[index].IsDone = true;
        // The goal counts when it is taken from the queue, not when it is first reached, as a
        // cheaper way may turn up while it waits.
        if (index == to) return true;
        Spread(index, aTo);
    }
    return false;
}

void PathFinder::Spread(uint32_t aIndex, const Cell &aTo)
{
    const Cell cell = Map.CellAt(aIndex);
    const uint64_t cost = mNodes[aIndex].Cost;
    uint64_t costs[4];
    const auto go = [&](size_t aStep, uint64_t aLength)
    {
        const Cell next{cell.X + STEPS[aStep].X, cell.Y + STEPS[aStep].Y};
        const uint32_t index = Map.IndexOf(next);
        const uint64_t entering = Map.CostAt(index);
        // The cell entered sets the price: a slanting step into one of cost 3 adds 3 * 99 = 297. A
        // cost of 0 means that it can't be entered.
        if (entering) Reach(index, next, aTo, cost + entering * aLength, aStep);
        return entering;
    };
    for (size_t step = 0; step < 4; ++step) costs[step] = go(step, STRAIGHT);
    if (!mIsAslant) return;
    // Both straight neighbours must be open, so no corner is cut: {1, 1} needs {1, 0} and {0, 1}.
    // The remainder pairs the last slanting step with steps 3 and 0.
    for (size_t step = 0; step < 4; ++step)
        if (costs[step] && costs[(step + 1) % 4]) go(step + 4, ASLANT);
}

void PathFinder::Reach(uint32_t aIndex, const Cell &aCell, const Cell &aTo, uint64_t aCost, size_t aStep)
{
    Node &node = mNodes[aIndex];
    if (node.Search == mSearch && node.Cost <= aCost) return;
    node = {aCost, aStep, false, mSearch};
    // An older entry for the same cell stays in the queue; Search passes over it when it comes
    // out.
    mOpen.Push(aCost + Estimate(aCell, aTo), aIndex);
}

uint64_t PathFinder::Estimate(const Cell &aFrom, const Cell &aTo) const
{
    const auto x = uint64_t(std::abs(aTo.X - aFrom.X)), y = uint64_t(std::abs(aTo.Y - aFrom.Y));
    // The cost over open ground where each cell has the least cost. With slanting steps, x = 5, y
    // = 3 and a least cost of 1 give 70 * 5 + 29 * 3 = 437, the same as three slanting and two
    // straight steps.
    if (!mIsAslant) return mLeastCost * STRAIGHT * (x + y);
    return mLeastCost * (STRAIGHT * std::max(x, y) + (ASLANT - STRAIGHT) * std::min(x, y));
}

PathFinder::Way PathFinder::WayTo(const Cell &aTo) const
{
    const auto stepTo = [&](const Cell &aCell) { return size_t(mNodes[Map.IndexOf(aCell)].Step); };
    // Division by STRAIGHT brings the cost back to the units of the map: one slanting step into a
    // cell of cost 1 gives 99 / 70, about 1.41.
    Way way{{aTo}, double(mNodes[Map.IndexOf(aTo)].Cost) / STRAIGHT};
    Cell cell = aTo;
    for (size_t step = stepTo(cell); step != NO_STEP; step = stepTo(cell))
    {
        // Step is the one that led into this cell, so it is taken back to get to the cell before.
        // The list therefore grows from the goal and is reversed at the end.
        cell = {cell.X - STEPS[step].X, cell.Y - STEPS[step].Y};
        way.Cells.push_back(cell);
    }
    std::ranges::reverse(way.Cells);
    return way;
}

Cell PathFinder::Nearest(const Cell &aTo, const Cell &aFrom, const std::function<bool(uint32_t)> &aIsFit) const
{
    const auto distance = [](const Cell &aOne, const Cell &aOther)
    { return (aOne.X - aOther.X) * (aOne.X - aOther.X) + (aOne.Y - aOther.Y) * (aOne.Y - aOther.Y); };

    Cell nearest = aFrom;
    // The start stands as the answer untested until another cell beats it. Its second figure is 0,
    // so an equally near cell can't.
    auto best = std::tuple(distance(aFrom, aTo), 0);
    const auto look = [&](const Cell &aCell)
    {
        if (!Map.Has(aCell)) return;
        const auto rank = std::tuple(distance(aCell, aTo), distance(aCell, aFrom));
        // The rank is compared first, so the test of fitness runs only for cells that would win.
        if (rank >= best || !aIsFit(Map.IndexOf(aCell))) return;
        best = rank;
        nearest = aCell;
    };
    // Along squares around the place, until all of a square is farther away than what was found.
    for (int32_t ring = 0; ring * ring <= std::get<0>(best); ++ring)
        for (int32_t i = -ring; i <= ring; ++i)
        {
            // The four sides of the square. Corners come up twice, which changes nothing, as an
            // equal rank is refused.
            look({aTo.X + i, aTo.Y - ring});
            look({aTo.X + i, aTo.Y + ring});
            look({aTo.X - ring, aTo.Y + i});
            look({aTo.X + ring, aTo.Y + i});
        }
    return nearest;
}
}
