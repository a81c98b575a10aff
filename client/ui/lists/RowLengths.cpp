/*
 * Adds up row lengths only as far as a question needs, and keeps the running sums so that a row's
 * start, or the row at a place, can be looked up.
 */
#include "client/ui/lists/RowLengths.h"

#include <algorithm>

namespace Quillmark::UI
{
bool RowLengths::Set(int32_t aRow, float aLength)
{
    float &length = mLengths[size_t(aRow)];
    if (length == aLength) return false;
    length = aLength;
    // A row's own start does not depend on its length, so only the later sums go.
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
    AddUp(size_t(aRow));
    return mStarts[size_t(aRow)];
}

int32_t RowLengths::At(double aPlace) const
{
    AddUp(mLengths.size());
    const auto after = std::upper_bound(mStarts.begin(), mStarts.end(), aPlace);
    // An empty list gives -1.
    return std::clamp(int32_t(after - mStarts.begin()) - 1, std::min(Count() - 1, 0), Count() - 1);
}
}
