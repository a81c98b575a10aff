/*
 * Reckons in steps, each a cell's length plus the spacing behind it, so that one turn of a loop is
 * the sum of all steps. A cell's number splits into its copy and its row, and moving by whole
 * turns changes the copy but not the rows in view.
 */
#include "client/ui/lists/slidewell/CellPlaces.h"

#include <algorithm>
#include <cmath>

namespace SlidewellUI::Slidewell
{
CellPlaces::CellPlaces(int32_t aCount, float aLength, const Room &aRoom) : mRoom(aRoom)
{
    mRows.Assign(aCount, Step(aLength));
}

float CellPlaces::Step(float aLength) const { return std::max(aLength + mRoom.Spacing, mRoom.Spacing < 0 ? 1.f : 0.f); }

void CellPlaces::Repeat()
{
    const double once = Turn() - mRoom.Spacing;
    if (once < 1) return;
    // An odd number, so that one copy is in the middle. A view of 250 over rows of 100 takes 3 of
    // them, so half is 2 and there are 7 copies.
    const double half = once < mRoom.View ? std::ceil(std::ceil(mRoom.View / once) / 2) : 0, copies = half * 2 + 3;
    if (copies * RowCount() < INT32_MAX) mCopies = int32_t(copies);
}

float CellPlaces::Length(int32_t aCell) const
{
    return std::max(mRows.Length(aCell % RowCount()) - mRoom.Spacing, 0.f);
}

double CellPlaces::Start(int32_t aCell) const
{
    return mRoom.Before + aCell / RowCount() * Turn() + mRows.Start(aCell % RowCount());
}

int32_t CellPlaces::CopyAt(double aPlace) const
{
    return IsLoop() ? int32_t(std::max(0.0, std::min(std::floor(aPlace / Turn()), mCopies - 1.0))) : 0;
}

int32_t CellPlaces::At(double aPlace) const
{
    // Adding the spacing gives a gap to the cell behind it: with steps of 100 and a spacing of 10,
    // place 95 counts as 105, which is row 1.
    const double place = aPlace - mRoom.Before + mRoom.Spacing;
    const int32_t copy = CopyAt(place);
    return copy * RowCount() + mRows.At(place - copy * Turn());
}

double CellPlaces::Total() const
{
    return mRoom.Before + mRoom.After + (RowCount() > 0 ? mCopies * Turn() - mRoom.Spacing : 0);
}

double CellPlaces::Wrap(double aPlace) const
{
    if (!IsLoop()) return aPlace;
    const double turn = Turn(), middle = Start(Middle()), gap = mRoom.Spacing / 2;
    const double first = std::max(middle + gap - mRoom.View, double(mRoom.Before));
    const double last = std::min(middle + turn - gap, Total() - mRoom.After - mRoom.View);
    if (aPlace < first) return aPlace + std::ceil((first - aPlace) / turn) * turn;
    if (aPlace > last) return aPlace - std::ceil((aPlace - last) / turn) * turn;
    return aPlace;
}

double CellPlaces::PlaceFrom(const CellPlaces &aOther, double aPlace) const
{
    return aPlace - aOther.CopyAt(aPlace) * aOther.Turn() + mCopies / 2 * Turn();
}

int32_t CellPlaces::CellFrom(const CellPlaces &aOther, double aPlace, int32_t aCell) const
{
    const int32_t rows = aOther.RowCount(), row = rows > 0 ? aCell % rows : aCell;
    if (row >= RowCount()) return -1;
    // Shifts the copy just as PlaceFrom does, so the cell keeps its distance from the view. With 5
    // rows, cell 12 seen from copy 2 becomes cell 17 in a list of 7 copies.
    const int32_t copy = rows > 0 ? aCell / rows - aOther.CopyAt(aPlace) + mCopies / 2 : 0;
    return copy < 0 || copy >= mCopies ? -1 : copy * RowCount() + row;
}
}
