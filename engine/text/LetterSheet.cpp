/*
 * Packs rectangles into rows of one texture. `Place` makes the texture for the first letter and
 * asks `FindPlace`; if that fails, `MakeRoom` empties the sheet and it is asked once more.
 * Emptying raises the version, which tells holders of earlier places that these are void.
 */
#include "engine/text/LetterSheet.h"

#include "engine/core/Time.h"
#include "engine/core/TypeOf.h"

namespace Engine
{
constexpr int32_t FIRST_SIZE = 1024, LARGEST_SIZE = 4096;
constexpr int32_t GAP = 1; // filtering mixes neighbours

bool LetterSheet::Place(int32_t aWidth, int32_t aHeight, int32_t &aX, int32_t &aY)
{
    if (!mTexture)
    {
        mTexture = New<AlphaTexture>("letters", FIRST_SIZE, FIRST_SIZE);
        mRows = {{0, GAP, FIRST_SIZE}}; // the lowest corner stays clear: what needs no letter is drawn from there
    }
    return FindPlace(aWidth, aHeight, aX, aY) || (MakeRoom() && FindPlace(aWidth, aHeight, aX, aY));
}

bool LetterSheet::MakeRoom()
{
    const int32_t before = mTexture->Width(), size = std::min(before * 2, LARGEST_SIZE);
    if (size == before)
    {
        constexpr double CALM = 60;
        // At its largest, a sheet that fills again within 60 seconds halves the letters' limit,
        // 200, 100, 50, 25, and then refuses. After a longer calm the limit is 200 again.
        const double calm = Time::UnscaledNow() - std::exchange(mFullAt, Time::UnscaledNow());
        if (calm > CALM) mLargestLetter = MOST_PIXELS;
        else if (mLargestLetter > LEAST_PIXELS) mLargestLetter /= 2;
        else return false;
    }
    mTexture->Reset(size, size);
    mRows = {{0, GAP, size}};
    ++mVersion;
    return true;
}

bool LetterSheet::FindPlace(int32_t aWidth, int32_t aHeight, int32_t &aX, int32_t &aY)
{
    const int32_t size = mTexture->Width(), width = aWidth + GAP, height = aHeight + GAP;
    Row *best = nullptr;
    for (Row &row : mRows)
        if (row.Height >= height && row.Used + width <= size && (!best || row.Height < best->Height)) best = &row;

    const int32_t top = mRows.back().Y + mRows.back().Height;
    // For a height of 21, rows above 21 + 5 + 2 = 28 are wasteful, and a new one gets 23. Without
    // room for that, the wasteful row serves.
    if (const bool isWasteful = !best || best->Height > height + height / 4 + 2; isWasteful && top + height <= size)
    {
        mRows.push_back({top, std::min(height + height / 8, size - top), GAP});
        best = &mRows.back();
    }
    if (!best || GAP + width > size) return false;
    aX = best->Used;
    aY = best->Y;
    best->Used += width;
    return true;
}

void LetterSheet::End()
{
    DestroyNow(mTexture);
    ++mVersion;
    mLargestLetter = MOST_PIXELS;
    mFullAt = LONG_AGO;
}
}
