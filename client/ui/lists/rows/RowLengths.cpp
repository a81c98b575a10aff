/*
 * Stores one length for all rows until one differs, then a length for each, with their starts
 * summed up only as far as somebody asks.
 */
#include "client/ui/lists/rows/RowLengths.h"

#include <algorithm>

namespace Quillmark::UI
{
bool RowLengths::Set(int32_t aRow, float aLength)
{
    if (Length(aRow) == aLength) return false;
    if (mLengths.empty()) mLengths.assign(size_t(mCount), mEvenLength);
    mLengths[size_t(aRow)] = aLength;
    // The row's own start depends only on those before it, so it stays; later ones are dropped.
    mStarts.resize(std::min(mStarts.size(), size_t(aRow) + 1));
    return true;
}

void RowLengths::AddUp(size_t aRows) const
{
    mStarts.reserve(mLengths.size() + 1);
    while (mStarts.size() <= aRows) mStarts.push_back(mStarts.back() + double(mLengths[mStarts.size() - 1]));
}

double RowLengths::Start(int32_t aRow) const
{
    if (mLengths.empty()) return double(mEvenLength) * aRow;
    AddUp(size_t(aRow));
    return mStarts[size_t(aRow)];
}

int32_t RowLengths::At(double aPlace) const
{
    const int32_t last = mCount - 1;
    if (aPlace < 0 || last < 0) return std::min(last, 0);
    // Comparing first also keeps rows of length 0 from being divided by.
    if (mLengths.empty()) return aPlace < mEvenLength * double(last) ? int32_t(aPlace / mEvenLength) : last;
    AddUp(mLengths.size());
    // Lengths 10, 0, 20 start at 0, 10, 10: place 10 gives row 2.
    const auto after = std::upper_bound(mStarts.begin(), mStarts.end(), aPlace);
    return std::min(int32_t(after - mStarts.begin()) - 1, last);
}
}
