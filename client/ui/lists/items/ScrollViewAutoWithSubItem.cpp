/*
 * Shows a list whose items can each have a run of sub-items behind them, with both kinds drawn
 * from templates of their own. A row in mRows is an item together with its sub-items, so its
 * length depends on the count that a script gives. In SingleSelectMode only the selected item has
 * sub-items, and the script is asked for that one alone. Show brings the counts up to date, finds
 * the rows near the view, and then fills items and sub-items separately, since a long row may be
 * in view without its item.
 */
#include "client/ui/lists/items/ScrollViewAutoWithSubItem.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::UI::Proper;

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
    if (!HasContent()) return false;
    if (!Log::Assert(ItemTemplete && SubItemTemplete, "The ScrollView must have templetes of its items !"))
        return false;
    Run(ArrangeType, Content->MakeRect().Size());
    for (RectTransform *item : {ItemTemplete.Get(), SubItemTemplete.Get()})
    {
        mAxis.Pin(*item);
        item->Owner().SetActive(false);
        const float length = mAxis.Along(item->Size());
        if (Proper(length) != length) Log::Warn(CallName("SetUp") + ": \"" + item->Name() + "\" has no length");
        (item == ItemTemplete.Get() ? mItemLength : mSubItemLength) = Proper(length);
    }
    mItems.Use({&ItemTemplete->Owner(), &Content->MakeRect(), "Item-"});
    mSubItems.Use({&SubItemTemplete->Owner(), &Content->MakeRect(), "SubItem-"});
    return true;
}

void ScrollViewAutoWithSubItem::SetUpdateFunction(const ActionVoidIntObject &aItemFunc,
                                                  const ActionIntInt &aSubItemCount,
                                                  const ActionVoidIntIntObject &aSubItemFunc)
{
    mUpdateItemFunc = aItemFunc;
    mUpdateSubItemCountFunc = aSubItemCount;
    mUpdateSubItenFunc = aSubItemFunc;
    if (mItemCount == 0) mFilling.Renew(); // else a page may only have come back: what runs goes on
    // No pass is started here: the callbacks come to use with the next update.
    IsReady();
}

void ScrollViewAutoWithSubItem::SetItemCount(int32_t aCount)
{
    const int32_t count = Checked(aCount, "SetItemCount");
    // The same count again does nothing; to have items filled anew, a script calls UpdateItem.
    if (std::exchange(mItemCount, count) != count) UpdateItem(true);
}

void ScrollViewAutoWithSubItem::UpdateItem(bool aUpdate)
{
    mRows.Forget();
    if (!IsReady()) return;
    Forget();
    UpdateContent(aUpdate);
}

void ScrollViewAutoWithSubItem::SetItemSelect(int32_t aIndex)
{
    if (!SingleSelectMode || !IsReady()) return;
    if (aIndex >= mItemCount && mItemCount > 0)
        return Log::Warn(CallName("SetItemSelect") + " got item " + std::to_string(aIndex) + " of " +
                         std::to_string(mItemCount));
    // Selecting the selected item again closes it: 3 after 3 gives -1.
    const int32_t before = std::exchange(mSelectIndex, aIndex == mSelectIndex ? -1 : aIndex);
    mFilling.Do(
        [this, aIndex, before]
        {
            if (!UpdateSubCounts()) return;
            // The item selected before gets a count of 0 and shrinks, the new one is asked for its
            // own, and -1 is passed over.
            for (const int32_t index : {before, mSelectIndex}) UpdateSubCount(index);
            if (IsOver()) return;
            // The product is the item's place because no item above it is open any more. With ten
            // items of 40, three sub-items of 30 and a view of 300, item 5 would start at 200, but
            // the view stops at 490 - 300 = 190.
            const double end = mRows.Total() - ViewLength(), place = double(mItemLength) * aIndex;
            MoveView(float(std::max(std::min(end, place), 0.0)));
            Forget();
            UpdateContent(false);
        });
}

int32_t ScrollViewAutoWithSubItem::FindItemIndex(const SceneObject *aItem) const
{
    const int64_t number = mItems.NumberOf(aItem);
    if (number < 0) Log::Fatal("Can't find Item[" + (aItem ? aItem->Name() : "") + "].");
    return int32_t(number);
}

int64_t ScrollViewAutoWithSubItem::FindSubItemIndex(const SceneObject *aItem) const
{
    const int64_t number = mSubItems.NumberOf(aItem);
    // The item's index is in the upper 32 bits, the sub-item's in the lower: sub-item 7 of item 3
    // gives 30007.
    if (number >= 0) return (number >> 32) * 10'000 + int32_t(number);
    Log::Fatal("Can't find Sub Item[" + (aItem ? aItem->Name() : "") + "].");
    return -1;
}

void ScrollViewAutoWithSubItem::Clear()
{
    mItemCount = 0;
    mRows.Forget();
    mFilling.Do(
        [this]
        {
            mItems.Clear();
            mSubItems.Clear();
        });
}

bool ScrollViewAutoWithSubItem::Clean()
{
    // Comes first because SetUpdateFunction renews mFilling only if the count is 0.
    Clear();
    SetUpdateFunction(nullptr, nullptr, nullptr);
    return true;
}

bool ScrollViewAutoWithSubItem::UpdateSubCounts()
{
    if (mRows.AreKnown()) return true;
    // Answers false at once in SingleSelectMode, where the selected item is asked about separately
    // below.
    const auto ask = [this](int32_t aIndex) { return !SingleSelectMode && UpdateSubCount(aIndex); };
    mRows.Learn(mItemCount, mItemLength, ask);
    if (SingleSelectMode) UpdateSubCount(mSelectIndex);
    return !IsOver();
}

bool ScrollViewAutoWithSubItem::UpdateSubCount(int32_t aIndex)
{
    if (aIndex < 0 || aIndex >= mRows.Count()) return false;
    int32_t count = 0;
    // In SingleSelectMode an item that isn't selected keeps the count of 0 without a call to the
    // script.
    if ((!SingleSelectMode || aIndex == mSelectIndex) &&
        !Ask("asked for the count of item", aIndex, [&] { count = mUpdateSubItemCountFunc(aIndex); }))
        return false;
    constexpr int32_t MOST = 1'000'000;
    if ((count < 0 || count > MOST) && mRows.IsFirstFault())
        Log::Warn(CallName("SetUpdateFunction") + ": item " + std::to_string(aIndex) + " got a count of " +
                  std::to_string(count));
    // The index is checked again because the script may have changed the list meanwhile. An item
    // of 40 with three sub-items of 30 makes a row of 130.
    if (aIndex < mRows.Count()) mRows.Set(aIndex, mItemLength + mSubItemLength * float(std::clamp(count, 0, MOST)));
    return !IsOver();
}

// The sub-item at a place, held between 0 and the count, so that it can serve as a start and as an
// end. With an item of 40 at 0 and three sub-items of 30, place 95 gives 55 / 30, thus 1; a place
// before them gives 0, one behind them 3. For an end, callers add a sub-item's length, so that the
// one at the place is included.
int32_t ScrollViewAutoWithSubItem::SubItemAt(int32_t aIndex, double aPlace) const
{
    const double below = mRows.Length(aIndex) - mItemLength, start = mRows.Start(aIndex) + mItemLength;
    return int32_t(std::clamp(aPlace - start, 0.0, below) / mSubItemLength + 0.001); // for what rounding has taken
}

void ScrollViewAutoWithSubItem::CheckCallbacks() const
{
    Log::Assert(bool(mUpdateItemFunc), "mUpdateItemFunc = null.");
    Log::Assert(bool(mUpdateSubItemCountFunc), "mUpdateSubItemCountFunc = null.");
    Log::Assert(bool(mUpdateSubItenFunc), "mUpdateSubItenFunc = null.");
}

bool ScrollViewAutoWithSubItem::Show(bool aForce)
{
    const bool isOrphaned = mUpdateItemFunc && mUpdateItemFunc.IsGone();
    // Half the longer length is less than the margin used below, so what comes into view before
    // the next pass has already been filled.
    if (!aForce && (isOrphaned || !HasMoved(std::max(mItemLength, mSubItemLength) / 2))) return true;
    if (aForce)
    {
        mItems.Outdate();
        mSubItems.Outdate();
    }
    if (mItemCount > 0) CheckCallbacks();
    const bool isAsking = mRows.AreKnown(); // else `UpdateSubCounts` asks about all
    if (!UpdateSubCounts()) return false;

    NoteView();
    const double margin = mItemLength + mSubItemLength, from = ViewStart() - margin,
                 to = ViewStart() + ViewLength() + margin;
    const int32_t first = std::max(mRows.At(from), 0);
    int32_t behind = first;
    // A new count moves the rows behind it, so the limit is compared with starts that already
    // include the answers so far.
    for (; behind < mRows.Count() && mRows.Start(behind) <= to; ++behind)
    {
        if (isAsking) UpdateSubCount(behind);
        if (IsOver()) return false;
    }
    Content->MakeRect().SetSize(mAxis.Size(float(mRows.Total()), mAxis.Across(mAxis.ViewSize(Window()))));
    if (behind == first)
    {
        mItems.HideAll();
        mSubItems.HideAll();
        return true;
    }
    // The first row may reach into the range with its sub-items alone. Its item is then left out
    // by adding 1: with first 4, items are kept from 5 on, while the sub-items of 4 stay.
    const bool isHeadSeen = mRows.Start(first) + margin > from;
    mItems.Keep(first + !isHeadSeen, behind);
    // Numbers are ordered by item and then by sub-item, so one range spans the rows in between.
    mSubItems.Keep(NumberOf(first, SubItemAt(first, from)),
                   NumberOf(behind - 1, SubItemAt(behind - 1, to + mSubItemLength)));
    if (IsOver()) return false;
    for (int32_t index = first; index < behind; ++index)
    {
        const auto start = float(mRows.Start(index));
        if (index > first || isHeadSeen)
            ShowItem(mItems, index, start, start, [&](SceneObject *aItem) { mUpdateItemFunc(index, aItem); });
        const int32_t end = SubItemAt(index, to + mSubItemLength);
        for (int32_t sub = SubItemAt(index, from); sub < end && !IsOver(); ++sub)
        {
            // Worked out from the row's start each time, so that rounding doesn't add up along a
            // long run.
            const auto place = float(mRows.Start(index) + mItemLength + double(sub) * mSubItemLength);
            ShowItem(mSubItems, NumberOf(index, sub), place, place,
                     [&](SceneObject *aItem) { mUpdateSubItenFunc(index, sub, aItem); });
        }
        if (IsOver()) return false;
    }
    mItems.Settle();
    mSubItems.Settle();
    return !IsOver();
}
}
