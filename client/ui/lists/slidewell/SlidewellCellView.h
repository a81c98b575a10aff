#pragma once

#include "engine/scene/Component.h"

#include <optional>
#include <string>

namespace SlidewellUI::Slidewell
{
class Slidewell;

/// Stands on the template of a cell, and so on each of its copies, which show one row after the other.
class SlidewellCellView : public Engine::Component
{
public:
    /// Copies serve again only for templates with the same one.
    std::string cellIdentifier;
    /// Its place in the list, and the row of the data that it shows: the same, but in a loop.
    int32_t cellIndex = 0, dataIndex = 0;
    /// It is in the list now.
    bool active = false;

    virtual void RefreshCellView() {}
};

/// Where a `Slidewell` gets its cells from.
class ISlidewellDelegate
{
public:
    virtual int32_t GetNumberOfCells(Slidewell &aScroller) = 0;
    /// Along the list, without the space between cells.
    virtual float GetCellViewSize(Slidewell &aScroller, int32_t aDataIndex) = 0;
    /// Usually one from the scroller's own `GetCellView`. Without one the cell is left out.
    virtual SlidewellCellView *GetCellView(Slidewell &aScroller, int32_t aDataIndex, int32_t aCellIndex) = 0;
    virtual void RefreshCellView(SlidewellCellView &aCellView) = 0;

    /// The size of all cells, if they are alike: nobody is asked for each of them then.
    virtual std::optional<float> EvenSize() { return std::nullopt; }

protected:
    ~ISlidewellDelegate() = default;
};
}
