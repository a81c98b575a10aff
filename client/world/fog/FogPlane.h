#pragma once

#include "client/world/fog/FogCells.h"

#include <array>

namespace Quillmark::Game::Adventure
{
/// A byte for each pixel of an image. All work goes cell by cell, and a row of one at once. What gives a bool tells
/// whether anything has changed.
class FogPlane
{
public:
    using Cell = FogCells::Cell;
    static constexpr int32_t WIDTH = FogCells::WIDTH * FogCells::ACROSS;
    /// A progress that ends at the goal.
    static constexpr uint32_t WHOLE = 256;

    explicit FogPlane(int32_t aHeight);

    void Clear(Cell aCell);
    /// Lights pixels of a row, from the first up to the last, which isn't among them.
    void Light(int32_t aLeft, int32_t aRight, int32_t aY);

    /// Each value becomes the mean of nine: those around it in the other plane, which goes on beyond its edges as it is
    /// there.
    bool Blur(FogPlane &aFrom, Cell aCell);
    bool MoveTo(const FogPlane &aGoals, uint32_t aProgress, Cell aCell);
    /// Raises each value to that of the other plane, where it is less.
    bool RaiseTo(const FogPlane &aLeast, Cell aCell);

    /// Writes pixels of four bytes, one from each plane.
    static void Weave(const std::array<const FogPlane *, 4> &aPlanes, Cell aCell, uint8_t *aPixels);

private:
    // Around the pixels is room for copies of those at the edges.
    static constexpr int32_t MARGIN = 16, STRIDE = WIDTH + 2 * MARGIN;
    static size_t Place(int32_t aX, int32_t aY) { return size_t((aY + 1) * STRIDE + aX + MARGIN); }
    static size_t Place(Cell aCell) { return Place(aCell.X(), aCell.Y()); }
    void CopyEdges(Cell aCell);

    int32_t mHeight;
    std::vector<uint8_t> mBytes;
};
}
