/*
 * Gives the drawables below an object an order and a layer taken from its page. FollowPage settles
 * the layer and then the orders, and OnChildrenChanged does the orders again; both do nothing
 * before OnStart. Orders are computed from the base each time, so repeated calls don't add up.
 */
#include "client/ui/effects/UISortEffectComponent.h"

#include "client/ui/pages/UICanvasOrderRoot.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<UISortEffectComponent, Component>("Quillmark.UI.UISortEffectComponent")
        .Members<&UISortEffectComponent::page, &UISortEffectComponent::orderSort, &UISortEffectComponent::sortLayerName,
                 &UISortEffectComponent::mPageLayer, &UISortEffectComponent::FreshRenderSorrOrder,
                 &UISortEffectComponent::GetParentCanvasSortLayerName, &UISortEffectComponent::GetCanvasBaseOrder>()
        .Defaults<&UISortEffectComponent::FreshRenderSorrOrder>({nullptr});

void UISortEffectComponent::OnStart()
{
    mIsStarted = true;
    FollowPage();
}

void UISortEffectComponent::FollowPage()
{
    if (!mIsStarted) return;
    // Equal names mean that no layer of its own was set: two empty ones both take the canvas's,
    // while a name set in sortLayerName alone stays.
    if (sortLayerName == mPageLayer) sortLayerName = mPageLayer = GetParentCanvasSortLayerName();
    FreshRenderSorrOrder(nullptr);
}

void UISortEffectComponent::OnChildrenChanged()
{
    if (mIsStarted) FreshRenderSorrOrder(nullptr);
}

void UISortEffectComponent::FreshRenderSorrOrder(const SceneObject *aSub)
{
    // A base of 100 with an orderSort of 1 gives 101 to all of them.
    const int32_t order = GetCanvasBaseOrder() + orderSort;
    for (Drawable *drawable : (aSub ? *aSub : Owner()).GetAllBelow<Drawable>(true))
    {
        if (drawable->Is(ClassOf<Canvas>())) continue; // pages sort those
        drawable->Order = order;
        if (!sortLayerName.empty()) drawable->SetSortingLayer(sortLayerName);
    }
}

std::string UISortEffectComponent::GetParentCanvasSortLayerName() const
{
    const auto *canvas = Owner().GetAbove<Canvas>();
    return canvas ? canvas->SortingLayer() : "";
}

int32_t UISortEffectComponent::GetCanvasBaseOrder() const
{
    if (const auto *root = Owner().GetAbove<UICanvasOrderRoot>()) return root->MinCanvasOrder;
    // The search begins at the parent, so a canvas on this very object doesn't count.
    const Engine::Transform *parent = Transform().Parent();
    const auto *canvas = parent ? parent->Owner().GetAbove<Canvas>() : nullptr;
    return canvas ? canvas->Order : 0;
}
}
