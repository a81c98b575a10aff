#include "native/modules/Assignment.h"

#include <algorithm>
#include <limits>

namespace Native
{
namespace
{
constexpr double FORBIDDEN = std::numeric_limits<double>::infinity();

/// Costs from 0 on. A forbidden pair costs more than all allowed ones together, so none is taken that can be avoided.
std::vector<double> Priced(const std::vector<double> &aCosts, size_t aPairs)
{
    double least = FORBIDDEN, greatest = -FORBIDDEN;
    for (const double cost : aCosts)
    {
        if (cost == FORBIDDEN) continue;
        least = std::min(least, cost);
        greatest = std::max(greatest, cost);
    }
    const double forbidden = greatest > least ? (greatest - least) * double(aPairs + 1) : 1;
    std::vector<double> priced = aCosts;
    for (double &cost : priced) cost = cost == FORBIDDEN ? forbidden : cost - least;
    return priced;
}

/// Takes in one row after the other, each by the cheapest chain of changes to the pairs made so far.
class Matching
{
public:
    Matching(std::vector<double> aCosts, size_t aRows, size_t aColumns)
        : mCosts(std::move(aCosts)), mRowPrices(aRows), mColumnPrices(aColumns), mRowOf(aColumns, Assignment::NONE),
          mWays(aColumns)
    {
    }

    void Add(size_t aRow)
    {
        mReached.clear();
        std::ranges::fill(mWays, Way{});
        double length = 0;
        size_t column = Assignment::NONE;
        for (size_t row = aRow; row != Assignment::NONE; row = mRowOf[column])
        {
            column = Extend(row, column, length);
            length = mWays[column].Length;
            mWays[column].IsReached = true;
            mReached.push_back(column);
        }
        Reprice(aRow, length);

        for (size_t before; column != Assignment::NONE; column = before)
        {
            before = mWays[column].Before;
            mRowOf[column] = before == Assignment::NONE ? aRow : mRowOf[before];
        }
    }

    const std::vector<size_t> &RowOfColumn() const { return mRowOf; }

private:
    /// The shortest way found to a column, and the column before it.
    struct Way
    {
        double Length = FORBIDDEN;
        size_t Before = Assignment::NONE;
        bool IsReached = false;
    };

    /// Goes on from the row, which was paired with the column before. Gives the nearest column not reached yet.
    size_t Extend(size_t aRow, size_t aBefore, double aLength)
    {
        const double *costs = &mCosts[aRow * mWays.size()];
        const double base = aLength - mRowPrices[aRow];
        double nearestLength = FORBIDDEN;
        size_t nearest = 0;
        for (size_t column = 0; column < mWays.size(); ++column)
        {
            Way &way = mWays[column];
            if (way.IsReached) continue;
            const double length = base + costs[column] - mColumnPrices[column];
            if (length < way.Length) way = {length, aBefore, false};
            if (way.Length >= nearestLength) continue;
            nearestLength = way.Length;
            nearest = column;
        }
        return nearest;
    }

    /// Keeps every pair's cost at or above its two prices, and equal to them for the pairs made.
    void Reprice(size_t aRow, double aLength)
    {
        mRowPrices[aRow] += aLength;
        for (const size_t column : mReached)
        {
            const double change = aLength - mWays[column].Length;
            mColumnPrices[column] -= change;
            if (mRowOf[column] != Assignment::NONE) mRowPrices[mRowOf[column]] += change;
        }
    }

    std::vector<double> mCosts, mRowPrices, mColumnPrices;
    std::vector<size_t> mRowOf, mReached;
    std::vector<Way> mWays;
};
}

Assignment::Assignment(size_t aRows, size_t aColumns)
    : mRows(std::min(aRows, aColumns)), mColumns(std::max(aRows, aColumns)), mIsTurned(aRows > aColumns),
      mCosts(aRows * aColumns, FORBIDDEN)
{
}

void Assignment::SetCost(size_t aRow, size_t aColumn, double aCost)
{
    if (mIsTurned) std::swap(aRow, aColumn);
    mCosts[aRow * mColumns + aColumn] = aCost;
}

std::vector<size_t> Assignment::Solve() const
{
    Matching matching(Priced(mCosts, mRows), mRows, mColumns);
    for (size_t row = 0; row < mRows; ++row) matching.Add(row);

    std::vector<size_t> columnOf(mIsTurned ? mColumns : mRows, NONE);
    for (size_t column = 0; column < mColumns; ++column)
    {
        const size_t row = matching.RowOfColumn()[column];
        if (row == NONE || mCosts[row * mColumns + column] == FORBIDDEN) continue;
        if (mIsTurned) columnOf[column] = row;
        else columnOf[row] = column;
    }
    return columnOf;
}
}
