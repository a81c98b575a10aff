/*
 * Works on planes of one byte a pixel, a cell at a time and sixteen pixels in one step. Blur,
 * MoveTo and RaiseTo write through Store, which gathers the bits that differ, and IsAny turns
 * these into their result. Blur also reads one pixel past the cell on each side, so the cells
 * around it must be drawn in the other plane first.
 */
#include "client/world/fog/FogPlane.h"

#include <cstring>

namespace Quillmark::Game::Adventure
{
namespace
{
constexpr int32_t ROWS = FogCells::HEIGHT;

// A row of a cell, in whatever registers the processor has.
using Bytes = uint8_t __attribute__((vector_size(FogCells::WIDTH)));
using Words = uint16_t __attribute__((vector_size(FogCells::WIDTH * 2)));

// Blur loads from one byte beside a cell too, so the address needn't be aligned; memcpy allows
// that.
Bytes Load(const uint8_t *aFrom)
{
    Bytes bytes;
    std::memcpy(&bytes, aFrom, sizeof bytes);
    return bytes;
}

/// Adds to the bits that have changed.
void Store(uint8_t *aTo, const Bytes &aBytes, Bytes &aChange)
{
    aChange |= aBytes ^ Load(aTo);
    std::memcpy(aTo, &aBytes, sizeof aBytes);
}

bool IsAny(const Bytes &aBytes)
{
    const auto halves = std::bit_cast<std::array<uint64_t, 2>>(aBytes);
    return (halves[0] | halves[1]) != 0;
}

/// A ninth of each, rounded down; right for all sums of nine bytes. Processors can't divide so many at once.
Bytes Ninth(const Words &aSums)
{
    // 28 + 7/16 parts of 256 are just below a ninth, and the 20 makes up for it: 9 gives 252 + 3 +
    // 20 = 275, so 1, and 8 gives 247, so 0. The largest sum, 9 * 255 = 2295, comes to 65284,
    // which still fits 16 bits.
    const Words seven = aSums * 7;
    return __builtin_convertvector(((seven << 2) + (seven >> 4) + 20) >> 8, Bytes);
}

// In turn one byte of each, from the first halves or from the second ones.
Bytes MixBegins(const Bytes &aOne, const Bytes &aOther)
{
    return __builtin_shufflevector(aOne, aOther, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
}
Bytes MixEnds(const Bytes &aOne, const Bytes &aOther)
{
    return __builtin_shufflevector(aOne, aOther, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31);
}
}

FogPlane::FogPlane(int32_t aHeight) : mHeight(aHeight), mBytes(size_t((FogCells::RowsOf(aHeight) * ROWS + 2) * STRIDE))
{
}

void FogPlane::Clear(Cell aCell)
{
    uint8_t *to = &mBytes[Place(aCell)];
    for (int32_t y = 0; y < ROWS; ++y, to += STRIDE) std::memset(to, 0, FogCells::WIDTH);
}

void FogPlane::Light(int32_t aLeft, int32_t aRight, int32_t aY)
{
    // Without the check, a reversed range would turn into a huge size. Nothing is clipped here:
    // the caller keeps to the plane.
    if (aLeft < aRight) std::memset(&mBytes[Place(aLeft, aY)], UINT8_MAX, size_t(aRight - aLeft));
}

void FogPlane::CopyEdges(Cell aCell)
{
    const int32_t left = aCell.X(), bottom = aCell.Y(), top = std::min(bottom + ROWS, mHeight);
    const auto copyRow = [&](int32_t aRow, int32_t aBeyond)
    { std::memcpy(&mBytes[Place(left - 1, aBeyond)], &mBytes[Place(left - 1, aRow)], FogCells::WIDTH + 2); };
    // Rows go first and take a pixel more on each side; the columns, which run from one row below
    // to one above, can then fill the corners too.
    if (bottom == 0) copyRow(0, -1);
    if (top == mHeight) copyRow(top - 1, top);
    const auto copyColumn = [&](int32_t aColumn, int32_t aBeyond)
    {
        for (int32_t y = bottom - 1; y <= top; ++y) mBytes[Place(aBeyond, y)] = mBytes[Place(aColumn, y)];
    };
    if (left == 0) copyColumn(0, -1);
    if (left + FogCells::WIDTH == WIDTH) copyColumn(WIDTH - 1, WIDTH);
}

bool FogPlane::Blur(FogPlane &aFrom, Cell aCell)
{
    aFrom.CopyEdges(aCell);
    // Starts a row below the cell: sums[y] to sums[y + 2] are then the rows below, at and above
    // row y, each already added up over three columns.
    const uint8_t *from = &aFrom.mBytes[Place(aCell)] - STRIDE;
    Words sums[ROWS + 2];
    for (Words &sum : sums)
    {
        sum = __builtin_convertvector(Load(from - 1), Words) + __builtin_convertvector(Load(from), Words) +
              __builtin_convertvector(Load(from + 1), Words);
        from += STRIDE;
    }
    Bytes change{};
    uint8_t *to = &mBytes[Place(aCell)];
    for (int32_t y = 0; y < ROWS; ++y, to += STRIDE) Store(to, Ninth(sums[y] + sums[y + 1] + sums[y + 2]), change);
    return IsAny(change);
}

bool FogPlane::MoveTo(const FogPlane &aGoals, uint32_t aProgress, Cell aCell)
{
    Bytes change{};
    uint8_t *to = &mBytes[Place(aCell)];
    const uint8_t *goals = &aGoals.mBytes[Place(aCell)];
    for (int32_t y = 0; y < ROWS; ++y, to += STRIDE, goals += STRIDE)
    {
        // The weights add up to 256, so the sum is at most 255 * 256 = 65280 and fits 16 bits.
        // From 100 to 200 at a progress of 64 it is 32000, which gives 125. The progress must not
        // exceed WHOLE.
        const Words sum = __builtin_convertvector(Load(to), Words) * uint16_t(WHOLE - aProgress) +
                          __builtin_convertvector(Load(goals), Words) * uint16_t(aProgress);
        Store(to, __builtin_convertvector(sum >> 8, Bytes), change);
    }
    return IsAny(change);
}

bool FogPlane::RaiseTo(const FogPlane &aLeast, Cell aCell)
{
    Bytes change{};
    uint8_t *to = &mBytes[Place(aCell)];
    const uint8_t *least = &aLeast.mBytes[Place(aCell)];
    for (int32_t y = 0; y < ROWS; ++y, to += STRIDE, least += STRIDE)
    {
        const Bytes value = Load(to), other = Load(least);
        Store(to, value > other ? value : other, change);
    }
    return IsAny(change);
}

void FogPlane::Weave(const std::array<const FogPlane *, 4> &aPlanes, Cell aCell, uint8_t *aPixels)
{
    size_t from = Place(aCell);
    aPixels += (aCell.Y() * WIDTH + aCell.X()) * 4;
    for (int32_t y = 0; y < ROWS; ++y, from += STRIDE, aPixels += WIDTH * 4)
    {
        const auto load = [&](size_t aPlane) { return Load(&aPlanes[aPlane]->mBytes[from]); };
        const Bytes red = load(0), green = load(1), blue = load(2), alpha = load(3);
        // Mixing twice puts the four bytes of a pixel together: r0 b0 r1 b1 and g0 a0 g1 a1 become
        // r0 g0 b0 a0 r1 g1 b1 a1.
        const Bytes odd = MixBegins(red, blue), even = MixBegins(green, alpha);
        const Bytes oddEnds = MixEnds(red, blue), evenEnds = MixEnds(green, alpha);
        const Bytes pixels[] = {MixBegins(odd, even), MixEnds(odd, even), MixBegins(oddEnds, evenEnds),
                                MixEnds(oddEnds, evenEnds)};
        std::memcpy(aPixels, pixels, sizeof pixels);
    }
}
}
