/*
 * Gives the canvases of a page their sorting orders, so that the page as a whole can be put above
 * or below others. InitComponents has to come first: it collects the canvases and their places
 * relative to each other. UpdateOrder then turns each place into an order counted from the page's
 * base, and returns the highest one for the caller.
 */
#include "client/ui/pages/UICanvasOrderRoot.h"

#include "client/core/IOverPage.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<UICanvasOrderRoot, Component>("Quillmark.UI.UICanvasOrderRoot")
        .Members<&UICanvasOrderRoot::allCanvasSorted, &UICanvasOrderRoot::allCanvasOrder,
                 &UICanvasOrderRoot::allGraphicRaycaster, &UICanvasOrderRoot::minOrder, &UICanvasOrderRoot::maxOrder,
                 &UICanvasOrderRoot::MinCanvasOrder, &UICanvasOrderRoot::MaxCanvasOrder,
                 &UICanvasOrderRoot::ClearComponents, &UICanvasOrderRoot::UpdateOrder>();

void UICanvasOrderRoot::ClearComponents()
{
    allCanvasSorted.clear();
    allCanvasOrder.clear();
    allGraphicRaycaster.clear();
}

void UICanvasOrderRoot::InitComponents(bool aIsGetAllCanvas, const UIRenderInterrupt &aBreaker)
{
    ClearComponents();
    std::vector<std::pair<int32_t, Canvas *>> found;
    for (Canvas *canvas : Owner().GetAllBelow<Canvas>(aIsGetAllCanvas))
    {
        // The first canvas that the breaker picks ends the search and is itself left out, with all
        // that follow.
        if (aBreaker(canvas)) break;
        const auto given = mGiven.find(canvas);
        // An order that UpdateOrder has set is not a place, and would be multiplied again next
        // time. So the old place is used, unless the order has been changed since; then the new
        // order is the place.
        const bool isOurs = given != mGiven.end() && given->second.Order == canvas->Order;
        found.emplace_back(isOurs ? given->second.Place : canvas->Order, canvas);
    }
    // Being stable, the sort keeps canvases of equal place in the order in which they were found.
    std::ranges::stable_sort(found, {}, &std::pair<int32_t, Canvas *>::first);
    for (const auto &[place, canvas] : found)
    {
        allCanvasOrder.push_back(place);
        allCanvasSorted.push_back(canvas);
    }
    if (!found.empty())
    {
        minOrder = found.front().first;
        maxOrder = found.back().first;
    }
    for (GraphicRaycaster *raycaster : Owner().GetAllBelow<GraphicRaycaster>(true))
        allGraphicRaycaster.push_back(raycaster);
}

int32_t UICanvasOrderRoot::UpdateOrder(int32_t aBaseOrder, const FixedCanvases &aCannotSortCanvas)
{
    // Nothing has been changed yet at this point, and the caller gets its own base back.
    if (allCanvasSorted.empty() || allCanvasSorted.size() != allCanvasOrder.size())
    {
        Framework::Log::Fatal("发生严重错误，界面没有初始化或者界面Canvas数据异常   Page = " + Name());
        return aBaseOrder;
    }
    const auto *own = Owner().Get<Canvas>();
    const std::string layer = own ? own->SortingLayer() : "";
    // Compared before the old values are overwritten below.
    const bool isMoved = MinCanvasOrder != aBaseOrder || mLayer != layer;
    MinCanvasOrder = aBaseOrder;
    mLayer = layer;
    // This is a lower limit. Three canvases reserve up to base + 2 * UICANVASDELTA, fixed ones
    // included; if their places are 0, 1 and 5, the loop raises it to base + 5 * UICANVASDELTA.
    MaxCanvasOrder = aBaseOrder + (int32_t(allCanvasSorted.size()) - 1) * UICANVASDELTA;
    mGiven.clear();
    for (size_t i = 0; i < allCanvasSorted.size(); ++i)
    {
        const Ref<Canvas> &canvas = allCanvasSorted[i];
        // Fixed canvases keep their order and aren't entered in mGiven, so the next InitComponents
        // takes that order as their place.
        if (!canvas || aCannotSortCanvas.contains(canvas)) continue;
        canvas->Order = aBaseOrder + allCanvasOrder[i] * UICANVASDELTA;
        mGiven[canvas] = {allCanvasOrder[i], canvas->Order};
        MaxCanvasOrder = std::max(MaxCanvasOrder, canvas->Order);
    }
    // This comes last, so that whatever follows the page finds its new orders in place.
    if (isMoved)
        for (Component *component : Owner().GetAllBelow<Component>(true))
            if (auto *over = dynamic_cast<IOverPage *>(component)) over->FollowPage();
    return MaxCanvasOrder;
}
}
