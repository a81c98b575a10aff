/*
 * Keeps items copied from one template and has a script callback fill them. AddItem takes an item
 * from the pool, appends it to mItemList and fills it; UpdateItem fills all of them again with the
 * function that was passed last. An item's number is its place in mItemList, so removing one moves
 * up those behind it.
 */
#include "client/ui/lists/items/ScrollViewBase.h"

#include "client/core/Log.h"
#include "client/ui/lists/items/ItemScroll.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI_v2
{
static const auto description =
    Describe<ScrollViewBase, Component>("Quillmark.Framework.UI_v2.ScrollViewBase")
        .Members<&ScrollViewBase::mContent, &ScrollViewBase::AddItem, &ScrollViewBase::RemoveItem,
                 &ScrollViewBase::UpdateItem, &ScrollViewBase::Clear, &ScrollViewBase::Clean>();
static const auto gridDescription =
    Describe<ScrollViewNormalGrid, ScrollViewBase>("Quillmark.Framework.UI_v2.ScrollViewNormalGrid")
        .Members<&ScrollViewNormalGrid::mDragHoriztonal, &ScrollViewNormalGrid::mDragVertical,
                 &ScrollViewNormalGrid::mCellSize, &ScrollViewNormalGrid::mSpacing>();

// Makes the pool on first need, so AddItem doesn't depend on OnCreate having found a template.
bool ScrollViewBase::IsReady()
{
    if (mItemPool) return true;
    RectTransform *item = ItemScroll::FindTemplate(mContent.Get());
    if (item) mItemPool = std::make_unique<ItemPool>(&item->Owner(), mContent.Get());
    return item;
}

void ScrollViewBase::Fill(const Ref<SceneObject> &aItem) const
{
    const auto place = int32_t(std::ranges::find(mItemList, aItem) - mItemList.begin());
    // An item that an earlier callback has removed is no longer in the list, and is skipped.
    if (!aItem || place == std::ssize(mItemList)) return;
    const auto name = [&] { return CallName("AddItem") + ", filling item " + std::to_string(place + 1); };
    mFilling.Begin(*aItem, place);
    Guard(name, [&] { mUpdateItemFunc(place + 1, aItem.Get()); });
}

void ScrollViewBase::AddItem(const UpdateItemFunction &aFunc)
{
    if (!IsReady()) return;
    // No own items yet, but a copied list may have brought rows along: they go before the first
    // own one comes.
    if (mItemList.empty()) mFilling.Renew();
    SceneObject *item = mItemPool->Get(int32_t(mItemList.size()));
    item->Transform().SetSiblingIndex(std::numeric_limits<int32_t>::max());
    item->SetActive(true);
    mItemList.push_back(item);
    mUpdateItemFunc = aFunc;
    Fill(item);
}

void ScrollViewBase::RemoveItem(SceneObject *aItem)
{
    const auto found = std::ranges::find(mItemList, Ref(aItem));
    if (!aItem || found == mItemList.end())
        return Log::Warn(CallName("RemoveItem") + " got what is no item of the list");
    // Those behind it show their old numbers until UpdateItem fills them again.
    mItemList.erase(found);
    mItemPool->Return(*aItem, ANYWHERE);
}

void ScrollViewBase::UpdateItem()
{
    if (!mUpdateItemFunc) return;
    for (const Ref<SceneObject> &item : std::vector(mItemList)) Fill(item); // scripts may remove some meanwhile
}

void ScrollViewBase::Clear()
{
    mFilling.Renew();
    // The list is emptied first, so what runs while items go back finds none of them in it.
    for (const auto &item : std::exchange(mItemList, {}))
        if (item) mItemPool->Return(*item, ANYWHERE);
}

bool ScrollViewBase::Clean()
{
    mUpdateItemFunc = nullptr;
    Clear();
    return true;
}
}
