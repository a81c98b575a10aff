#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Quillmark::UI
{
/// What a list reckons with for a row of that length: no less than the least, also if it is no number, and no more than
/// leaves places their exactness.
inline float Proper(float aLength, float aLeast = 1)
{
    constexpr float MOST = 1e7f;
    return aLength >= aLeast ? std::min(aLength, MOST) : aLeast;
}

/// How long the rows of a list are, which lie one after the other, and so where each of them is. After a change, what
/// comes behind it is added up anew when somebody next asks for it. As long as all are alike, no row costs anything.
class RowLengths
{
public:
    /// Takes the place of all rows.
    void Assign(int32_t aCount, float aLength) { *this = RowLengths(aCount, aLength); }
    int32_t Count() const { return mCount; }

    float Length(int32_t aRow) const { return mLengths.empty() ? mEvenLength : mLengths[size_t(aRow)]; }
    /// True if that is a change.
    bool Set(int32_t aRow, float aLength);

    /// Where the row begins; the end of all for their count.
    double Start(int32_t aRow) const;
    double Total() const { return Start(Count()); }
    /// The row that is there: the first one before the start, and the last one beyond the end. Where two meet, it is
    /// the later one. -1 if there are none.
    int32_t At(double aPlace) const;

    RowLengths() = default;

private:
    RowLengths(int32_t aCount, float aLength) : mCount(aCount > 0 ? aCount : 0), mEvenLength(aLength) {}
    void AddUp(size_t aRows) const;

    int32_t mCount = 0;
    float mEvenLength = 0; // of all rows, as long as `mLengths` is empty
    std::vector<float> mLengths;
    mutable std::vector<double> mStarts{0}; // of the first rows, up to the last length that has changed
};
}
