/*
 * Keeps the open list and its blocker in the sorting layer of the page's canvas, one order above
 * it. Both creation methods remember the object that the base class makes, and FollowPage copies
 * the page's sorting to whichever of the two exists.
 */
#include "client/ui/widgets/UIDropDownExtension.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<UIDropDownExtension, Dropdown>("UIDropDownExtension");

SceneObject *UIDropDownExtension::CreateList(SceneObject &aTemplate)
{
    SceneObject *list = Dropdown::CreateList(aTemplate);
    mDropDownListObj = list;
    return list;
}

SceneObject *UIDropDownExtension::CreateBlocker(Canvas &aOutermost)
{
    SceneObject *blocker = Dropdown::CreateBlocker(aOutermost);
    mBlockerObj = blocker;
    FollowPage();

    // On the page it keeps its size, and as the first of the dropdown's children lies below the list.
    RectTransform &rect = blocker->MakeRect();
    // Measured before the anchors change: once both anchors meet in one point, the size delta
    // alone makes the size.
    const Vector2 size = rect.Size();
    rect.SetAnchorMin({0.5f, 0.5f});
    rect.SetAnchorMax({0.5f, 0.5f});
    rect.SetSizeDelta(size);
    rect.SetParent(&Transform(), true);
    rect.SetSiblingIndex(0);
    return blocker;
}

void UIDropDownExtension::FollowPage()
{
    if (!IsOpen()) return;
    // Canvases that don't sort by themselves are passed over, up to the outermost one.
    const auto *page = Owner().GetAbove<Canvas>();
    while (!page->IsSortedAlone() && page->Above()) page = page->Above();
    for (const Ref<SceneObject> &part : {mDropDownListObj, mBlockerObj})
    {
        if (!part) continue;
        part->Get<Canvas>()->SetSortingLayer(page->SortingLayer());
        part->Get<Canvas>()->Order = page->Order + 1;
    }
}
