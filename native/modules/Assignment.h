#pragma once

#include <cstddef>
#include <vector>

namespace Native
{
/// Assigns each row of a table of costs its own column, so that the sum of their costs is the least: as Kuhn and
/// Munkres found, in time O(n²m), with n the shorter side.
class Assignment
{
public:
    static constexpr size_t NONE = size_t(-1);

    /// All pairs are forbidden until they have a cost.
    Assignment(size_t aRows, size_t aColumns);
    void SetCost(size_t aRow, size_t aColumn, double aCost);

    /// Makes as many pairs as possible, and of the ways to do so takes the cheapest. Gives each row's column, or
    /// `NONE`.
    std::vector<size_t> Solve() const;

private:
    /// The rows are the shorter side.
    size_t mRows, mColumns;
    bool mIsTurned;
    std::vector<double> mCosts;
};
}
