/*
 * Shows a list of items that can each have sub items below them, with objects only for those near
 * the view. The count function is asked first, and mRows keeps for each item the length of its
 * head and sub items together; UpdateContent then finds the rows in view from these sums and fills
 * heads and sub items from two separate pools. In SingleSelectMode only the selected item has its
 * sub items shown. The functions should be set before the item count, since a changed count
 * updates the view at once.
 */
#include "client/ui/lists/ScrollViewAutoWithSubItem.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI_v2
{
static const auto description =
    Describe<ScrollViewAutoWithSubItem, ItemScroll>("Quillmark.Framework.UI_v2.ScrollViewAutoWithSubItem")
        .Members<&ScrollViewAutoWithSubItem::ItemTemplete, &ScrollViewAutoWithSubItem::SubItemTemplete,
                 &ScrollViewAutoWithSubItem::ArrangeType, &ScrollViewAutoWithSubItem::SingleSelectMode>()
        .Members<&ScrollViewAutoWithSubItem::SetUpdateFunction, &ScrollViewAutoWithSubItem::SetItemCount,
                 &ScrollViewAutoWithSubItem::SetItemSelect, &ScrollViewAutoWithSubItem::UpdateItem,
                 &ScrollViewAutoWithSubItem::FindItemIndex, &ScrollViewAutoWithSubItem::FindSubItemIndex,
                 &ScrollViewAutoWithSubItem::Clear, &ScrollViewAutoWithSubItem::Clean>();

bool ScrollViewAutoWithSubItem::SetUp()
{
    if (!HasParts()) return false;
    if (!Log::Assert(ItemTemplete && SubItemTemplete, "The ScrollView must have templetes of its items !"))
        return false;
    Run(ArrangeType, Content->MakeRect().Size());
    for (RectTransform *item : {ItemTemplete.Get(), SubItemTemplete.Get()})
    {
        mAxis.Pin(*item);
        // The templates lie in the scene as sources for the two pools and should not show as items
        // themselves.
        item->Owner().SetActive(false);
        float &length = item == ItemTemplete.Get() ? mItemLength : mSubItemLength;
        length = mAxis.Along(item->Size());
        // UpdateContent divides by the sub item's length, so neither length may be 0.
        constexpr float LEAST = 1;
        if (length >= LEAST) continue;
        Log::Warn(CallName("SetUp") + ": \"" + item->Name() + "\" has no length");
        length = LEAST;
    }
    mItems.Use({&ItemTemplete->Owner(), &Content->MakeRect(), "Item-"});
    mSubItems.Use({&SubItemTemplete->Owner(), &Content->MakeRect(), "SubItem-"});
    return true;
}

// Only stores the functions; the items in view are not filled again until an update is asked for.
void ScrollViewAutoWithSubItem::SetUpdateFunction(const ActionVoidIntObject &aItemFunc,
                                                  const ActionIntInt &aSubItemCount,
                                                  const ActionVoidIntIntObject &aSubItemFunc)
{
    mUpdateItemFunc = aItemFunc;
    mUpdateSubItemCountFunc = aSubItemCount;
    mUpdateSubItenFunc = aSubItemFunc;
}

void ScrollViewAutoWithSubItem::SetItemCount(int32_t aCount)
{
    const int32_t count = Checked(aCount, "SetItemCount");
    // The same count again does nothing, so a list whose contents alone have changed needs
    // UpdateItem. The count is stored first because measuring reads it.
    if (std::exchange(mItemCount, count) != count) UpdateItem(true);
}

void ScrollViewAutoWithSubItem::UpdateItem(bool aUpdate)
{
    // Cleared even if the view is not ready yet, so that the next update asks for the counts
    // again.
    mIsMeasured = false;
    if (!IsReady()) return;
    Forget();
    UpdateContent(aUpdate);
}

// Selects an item and scrolls to it; selecting the same item again closes it.
void ScrollViewAutoWithSubItem::SetItemSelect(int32_t aIndex)
{
    if (!SingleSelectMode || !IsReady()) return;
    // With an empty list any index is taken, so a selection can be made before the count is set.
    if (aIndex >= mItemCount && mItemCount > 0)
        return Log::Warn(CallName("SetItemSelect") + " got item " + std::to_string(aIndex) + " of " +
                         std::to_string(mItemCount));
    const int32_t before = std::exchange(mSelectIndex, aIndex == mSelectIndex ? -1 : aIndex);
    if (!UpdateSubCounts()) return;
    // The item selected before falls back to its head alone, and the new one gets its sub items.
    // An index of -1 is passed over.
    for (const int32_t index : {before, mSelectIndex}) UpdateSubCount(index);
    // The rows before the selected one are closed, so heads alone make up its place. With heads of
    // 100, item 7 lies at 700, but if the rows total 900 and the view is 300 long, the view stops
    // at 600.
    const double end = mRows.Total() - ViewLength(), place = double(mItemLength) * aIndex;
    MoveView(float(std::max(std::min(end, place), 0.0)));
    Forget();
    UpdateContent(false);
}

int32_t ScrollViewAutoWithSubItem::FindItemIndex(const SceneObject *aItem) const
{
    const int64_t number = mItems.NumberOf(aItem);
    if (number < 0) Log::Fatal("Can't find Item[" + (aItem ? aItem->Name() : "") + "].");
    return int32_t(number);
}

// Packs both indices into one number: sub item 12 of item 3 gives 30012.
int64_t ScrollViewAutoWithSubItem::FindSubItemIndex(const SceneObject *aItem) const
{
    const int64_t number = mSubItems.NumberOf(aItem);
    if (number >= 0) return (number >> 32) * 10'000 + int32_t(number);
    Log::Fatal("Can't find Sub Item[" + (aItem ? aItem->Name() : "") + "].");
    return -1;
}

void ScrollViewAutoWithSubItem::Clear()
{
    // Comes first, so that a pass that is calling a script right now stops instead of going on
    // with cleared items. The functions and the selection stay.
    EndPass();
    mItemCount = 0;
    mIsMeasured = false;
    mItems.Clear();
    mSubItems.Clear();
}

bool ScrollViewAutoWithSubItem::Clean()
{
    Clear();
    SetUpdateFunction(nullptr, nullptr, nullptr);
    return true;
}

// Asks for the counts if they are out of date. Returns false if a script has meanwhile started a
// newer measuring or the view is gone, and the caller must then leave the rest alone.
bool ScrollViewAutoWithSubItem::UpdateSubCounts()
{
    if (mIsMeasured) return true;
    // Set before any script is asked, so that an update started from the count function does not
    // begin measuring all over again.
    mIsMeasured = true;
    mHasWarned = false;
    // Each row starts as a head without sub items, which is already right for the unselected items
    // in SingleSelectMode. If the count function fails, the rows not reached keep this length too.
    mRows.Assign(mItemCount, mItemLength);
    const uint32_t round = ++mMeasurings;
    if (SingleSelectMode) UpdateSubCount(mSelectIndex);
    else
        for (int32_t i = 0; i < mRows.Count() && UpdateSubCount(i); ++i)
            if (round != mMeasurings || IsGone()) return false;
    return round == mMeasurings && !IsGone();
}

bool ScrollViewAutoWithSubItem::UpdateSubCount(int32_t aIndex)
{
    // No such row, for instance with nothing selected, is not a failure.
    if (aIndex < 0 || aIndex >= mRows.Count()) return true;
    int32_t count = 0;
    if ((!SingleSelectMode || aIndex == mSelectIndex) &&
        !Guard([&]
               { return CallName("SetUpdateFunction") + ", asked for the count of item " + std::to_string(aIndex); },
               [&] { count = mUpdateSubItemCountFunc(aIndex); }))
        return false;
    constexpr int32_t MOST = 1'000'000;
    // One warning per measuring is enough, as a faulty function would otherwise warn for row after
    // row.
    if ((count < 0 || count > MOST) && !std::exchange(mHasWarned, true))
        Log::Warn(CallName("SetUpdateFunction") + ": item " + std::to_string(aIndex) + " got a count of " +
                  std::to_string(count));
    // The function may have shortened the list, so the index is tested again. With a head of 80
    // and sub items of 40, a count of 3 makes a row of 200, and a count of -2 one of 80.
    if (aIndex < mRows.Count()) mRows.Set(aIndex, mItemLength + mSubItemLength * float(std::clamp(count, 0, MOST)));
    return true;
}

// Takes the object for a number and sets its place along the list only; across it, the object
// stays where it is. Returns whether it is new and so has to be filled.
bool ScrollViewAutoWithSubItem::Show(ShownItems<LocationItemPool> &aItems, int64_t aNumber, double aLocation,
                                     SceneObject *&aItem)
{
    bool isNew;
    aItem = &aItems.Take(aNumber, float(aLocation), isNew);
    const int axis = mAxis.IsVertical() ? 1 : 0;
    Vector2 position = aItem->MakeRect().AnchoredPosition();
    position[axis] = mAxis.PositionOf(float(aLocation), 0)[axis];
    Place(*aItem, position);
    Switch(*aItem, true);
    return isNew;
}

void ScrollViewAutoWithSubItem::CheckCallbacks() const
{
    Log::Assert(bool(mUpdateItemFunc), "mUpdateItemFunc = null.");
    Log::Assert(bool(mUpdateSubItemCountFunc), "mUpdateSubItemCountFunc = null.");
    Log::Assert(bool(mUpdateSubItenFunc), "mUpdateSubItenFunc = null.");
}

void ScrollViewAutoWithSubItem::UpdateContent(bool aForce)
{
    const bool isOrphaned = mUpdateItemFunc && mUpdateItemFunc.IsGone();
    if (!aForce && (isOrphaned || !HasMoved(std::max(mItemLength, mSubItemLength) / 2))) return;
    if (mItemCount > 0) CheckCallbacks();
    // Must be read before UpdateSubCounts sets it. Counts from an earlier update are asked for
    // again below for the rows in view, while fresh ones are not asked for twice.
    const bool isAsking = mIsMeasured;
    if (!UpdateSubCounts()) return;

    const uint32_t pass = Begin();
    // One head and one sub item more on either side, so that items are there before they scroll
    // into view.
    const double margin = mItemLength + mSubItemLength, from = ViewStart() - margin,
                 to = ViewStart() + ViewLength() + margin;
    const int32_t first = std::max(mRows.At(from), 0);
    int32_t behind = first;
    for (; behind < mRows.Count() && mRows.Start(behind) <= to; ++behind)
    {
        // A new count changes only the starts of later rows, so this row's own start holds and the
        // next test already uses the new sums.
        if (isAsking) UpdateSubCount(behind);
        if (IsOver(pass)) return;
    }
    Content->MakeRect().SetSize(mAxis.Size(float(mRows.Total()), mAxis.Across(Window().Size())));
    // Of the items below a head, those from the first to before the second.
    const auto subItems = [&](int32_t aIndex)
    {
        // With a head of 80 and sub items of 40, a row at 0 with ten of them, and from and to at
        // 280 and 720, the first is (280 - 80) / 40 = 5 and the end is 16, clamped to 10.
        const double place = mRows.Start(aIndex) + mItemLength, count = SubCountOf(aIndex);
        return std::pair(int32_t(std::clamp((from - place) / mSubItemLength, 0.0, count)),
                         int32_t(std::clamp(std::ceil((to - place) / mSubItemLength), 0.0, count)));
    };
    // Without rows in view there is no row first or behind - 1 to ask about below.
    if (behind == first)
    {
        mItems.HideAll();
        return mSubItems.HideAll();
    }
    // The first row's head may lie far above the view while its sub items are still in it; the
    // head is then left out.
    const bool isHeadSeen = mRows.Start(first) + margin > from;
    mItems.Keep(first + !isHeadSeen, behind);
    // Numbers sort by item and then by sub item, and the rows between the first and the last are
    // shown whole, so a single range covers them all.
    mSubItems.Keep(NumberOf(first, subItems(first).first), NumberOf(behind - 1, subItems(behind - 1).second));
    const auto origin = [this](int64_t aNumber)
    { return CallName("SetUpdateFunction") + ", filling item " + std::to_string(aNumber); };
    const auto fill = [&](int64_t aNumber, SceneObject &aItem)
    { Guard([&] { return origin(aNumber); }, [&] { mUpdateItemFunc(int32_t(aNumber), &aItem); }); };
    const auto fillSub = [&](int64_t aNumber, SceneObject &aItem)
    {
        const auto index = int32_t(aNumber >> 32), sub = int32_t(aNumber);
        Guard([&] { return origin(sub) + " below " + std::to_string(index); },
              [&] { mUpdateSubItenFunc(index, sub, &aItem); });
    };
    for (int32_t index = first; index < behind; ++index)
    {
        SceneObject *item;
        // Show stands before aForce so that it runs either way: it places the object and sets
        // item, which Fill needs.
        if ((index > first || isHeadSeen) && (Show(mItems, index, mRows.Start(index), item) || aForce) &&
            !Fill(mItems, index, *item, pass, fill))
            return;
        const auto [firstSub, endSub] = subItems(index);
        for (int32_t sub = firstSub; sub < endSub; ++sub)
        {
            // For a row at 200 with a head of 80, sub item 3 of length 40 lies at 400.
            const double place = mRows.Start(index) + mItemLength + double(sub) * mSubItemLength;
            const int64_t number = NumberOf(index, sub);
            if ((Show(mSubItems, number, place, item) || aForce) && !Fill(mSubItems, number, *item, pass, fillSub))
                return;
        }
    }
    mItems.Settle();
    mSubItems.Settle();
}
}
