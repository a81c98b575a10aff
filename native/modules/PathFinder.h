#pragma once

#include "native/modules/BucketQueue.h"
#include "native/modules/Grid.h"

#include <functional>
#include <optional>

namespace Native
{
/// Finds the cheapest ways over a grid, by A*. Its arrays are kept from search to search and never cleared.
class PathFinder
{
public:
    /// Steps go to the eight neighbours, or to four. None goes aslant past a blocked cell.
    PathFinder(int32_t aWidth, int32_t aHeight, bool aIsAslant);

    Grid Map;

    struct Way
    {
        /// All cells, the first and the last included.
        std::vector<Cell> Cells;
        /// Of the cells entered, 1.41 times as much where that was aslant.
        double Cost = 0;
    };
    /// A way may leave a blocked cell, but not enter one. None if there is no way.
    std::optional<Way> Find(const Cell &aFrom, const Cell &aTo);
    /// To the cell itself, or else to the one nearest to it that can be reached.
    Way FindNearest(const Cell &aFrom, const Cell &aTo);

private:
    struct Node
    {
        /// The cost of the cheapest way found so far.
        uint64_t Cost : 43;
        /// The last step of that way.
        uint64_t Step : 4;
        /// There is none cheaper.
        uint64_t IsDone : 1;
        /// In which search all this was found. In any other one, it counts for nothing.
        uint64_t Search : 16;
    };

    bool Search(const Cell &aFrom, const Cell &aTo);
    void Spread(uint32_t aIndex, const Cell &aTo);
    void Reach(uint32_t aIndex, const Cell &aCell, const Cell &aTo, uint64_t aCost, size_t aStep);
    uint64_t Estimate(const Cell &aFrom, const Cell &aTo) const;
    Way WayTo(const Cell &aTo) const;
    /// The fit cell nearest to a place; of equally near ones, the one nearest to where the way begins, and that itself
    /// if no other is nearer.
    Cell Nearest(const Cell &aTo, const Cell &aFrom, const std::function<bool(uint32_t)> &aIsFit) const;

    bool mIsAslant;
    uint64_t mLeastCost = 1;
    uint16_t mSearch = 0;
    std::vector<Node> mNodes;
    BucketQueue mOpen;
};
}
