#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

namespace Quillmark::Game::Adventure
{
/// Some of the cells that an image is divided into: those that there is work on.
class FogCells
{
public:
    /// A cell's size in pixels; and how many cells there are in a row.
    static constexpr int32_t WIDTH = 16, HEIGHT = 8, ACROSS = 32;

    struct Cell
    {
        /// Row after row from the lower left corner on.
        size_t Number;

        // Of its lower left pixel.
        int32_t X() const { return int32_t(Number % ACROSS) * WIDTH; }
        int32_t Y() const { return int32_t(Number / ACROSS) * HEIGHT; }
    };

    /// A box of pixels, from the first ones up to the last ones, which aren't in it.
    struct Box
    {
        int32_t Left, Right, Bottom, Top;

        bool IsEmpty() const { return Left >= Right || Bottom >= Top; }
        Box Grown(int32_t aBy) const { return {Left - aBy, Right + aBy, Bottom - aBy, Top + aBy}; }
        bool operator==(const Box &) const = default;
    };

    /// Makes the cells of an image that is so many pixels high.
    explicit FogCells(int32_t aHeight) : mRows(size_t(RowsOf(aHeight))) {}
    /// The last one may reach beyond the image.
    static constexpr int32_t RowsOf(int32_t aHeight) { return (aHeight + HEIGHT - 1) / HEIGHT; }

    bool IsEmpty() const { return std::ranges::count(mRows, 0u) == std::ssize(mRows); }
    void Clear() { std::ranges::fill(mRows, 0u); }
    void Add(Cell aCell) { mRows[aCell.Number / ACROSS] |= 1u << aCell.Number % ACROSS; }
    /// Adds all cells that are partly in the box.
    void Add(const Box &aBox)
    {
        Visit(aBox, [](uint32_t &aRow, uint32_t aColumns) { aRow |= aColumns; });
    }
    bool Meets(const Box &aBox)
    {
        uint32_t found = 0;
        Visit(aBox, [&](uint32_t aRow, uint32_t aColumns) { found |= aRow & aColumns; });
        return found != 0;
    }

    template <class F>
    void Each(F &&aWork) const
    {
        for (size_t row = 0; row < mRows.size(); ++row)
            for (uint32_t cells = mRows[row]; cells; cells &= cells - 1)
                aWork(Cell{row * ACROSS + size_t(std::countr_zero(cells))});
    }

private:
    template <class F>
    void Visit(const Box &aBox, F &&aUse)
    {
        const int32_t left = std::max(aBox.Left, 0) / WIDTH, right = std::min((aBox.Right - 1) / WIDTH, ACROSS - 1);
        const int32_t bottom = std::max(aBox.Bottom, 0) / HEIGHT;
        const int32_t top = std::min((aBox.Top - 1) / HEIGHT, int32_t(mRows.size()) - 1);
        const auto columns = uint32_t((uint64_t(2) << right) - (uint64_t(1) << left));
        for (int32_t row = bottom; row <= top; ++row) aUse(mRows[size_t(row)], columns);
    }

    std::vector<uint32_t> mRows; // a bit for each cell
};
}
