#pragma once

#include "client/ui/lists/rows/RowLengths.h"

namespace SlidewellUI::Slidewell
{
/// Where the cells of a list lie: one after the other, with the same space between them. In a loop all of them are
/// there several times over, and whoever goes round it stays near the middle.
class CellPlaces
{
public:
    struct Room
    {
        float Spacing = 0, Before = 0, After = 0;
        /// How much of it is seen at once.
        float View = 0;
    };

    CellPlaces() = default;
    CellPlaces(int32_t aCount, float aLength, const Room &aRoom);
    void SetLength(int32_t aIndex, float aLength) { mRows.Set(aIndex, Step(aLength)); }
    /// Makes a loop, once all lengths are known. Cells that take no room make none.
    void Repeat();

    /// How many rows there are, each counted once in a loop.
    int32_t RowCount() const { return mRows.Count(); }
    int32_t Count() const { return mRows.Count() * mCopies; }
    bool IsLoop() const { return mCopies > 1; }
    /// The first cell of the copy in the middle.
    int32_t Middle() const { return mCopies / 2 * RowCount(); }

    float Length(int32_t aCell) const;
    double Start(int32_t aCell) const;
    double End(int32_t aCell) const { return Start(aCell) + Length(aCell); }
    /// The first before the start, the last beyond the end; what lies between two cells belongs to the second.
    int32_t At(double aPlace) const;
    /// The length of the list, with the room around its cells.
    double Total() const;

    /// Once round the loop.
    double Turn() const { return mRows.Total(); }
    /// Gives a place where the view sees the same, with cells all around it.
    double Wrap(double aPlace) const;
    /// Where a view that began at a place of the other list begins in this one to show the same rows; and what the
    /// number of a cell has become, -1 if it is none any more.
    double PlaceFrom(const CellPlaces &aOther, double aPlace) const;
    int32_t CellFrom(const CellPlaces &aOther, double aPlace, int32_t aCell) const;

private:
    /// From one cell's start to the next one's. At least 1 where cells lie over each other, or all were in view.
    float Step(float aLength) const;
    int32_t CopyAt(double aPlace) const;

    Quillmark::UI::RowLengths mRows;
    Room mRoom;
    int32_t mCopies = 1;
};
}
