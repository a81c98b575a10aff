#pragma once

#include "engine/ui/Canvas.h"

#include <map>

namespace Quillmark::UI
{
/// The step between the canvases of a page, and from one page to the next.
constexpr int32_t UICANVASDELTA = 50;

/// Canvases that keep the order they have, as keys.
using FixedCanvases = std::map<Engine::Ref<Engine::Canvas>, Engine::Value>;

/// Puts the canvases of a page, or of a section with canvases of its own, at their places over what lies below it.
class UICanvasOrderRoot : public Engine::Component
{
public:
    /// True ends the search: that canvas, and all that follow, belong to others.
    using UIRenderInterrupt = Engine::Delegate<bool(Engine::Canvas *aCanvas)>;

    /// Finds the canvases on and below its object. The order that one has then is its place among them, for good.
    void InitComponents(bool aIsGetAllCanvas, const UIRenderInterrupt &aBreaker);
    void ClearComponents();
    /// Gives the highest order used.
    int32_t UpdateOrder(int32_t aBaseOrder, const FixedCanvases &aCannotSortCanvas);

    /// The canvases, ordered by their places, which are in the second list.
    std::vector<Engine::Ref<Engine::Canvas>> allCanvasSorted;
    std::vector<int32_t> allCanvasOrder;
    std::vector<Engine::Ref<Engine::GraphicRaycaster>> allGraphicRaycaster;
    /// The least and the greatest of the places, and of the orders given last.
    int32_t minOrder = 0, maxOrder = 0, MinCanvasOrder = 0, MaxCanvasOrder = 0;

private:
    struct Given
    {
        int32_t Place, Order;
    };
    std::map<Engine::Ref<Engine::Canvas>, Given> mGiven;
    std::string mLayer; // the sorting layer at the last `UpdateOrder`
};
}
