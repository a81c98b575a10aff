/*
 * Scrolls a row or column of items whose lengths a script picks from a few measured rects. A new
 * count or an update makes the list forget its row lengths; the next pass or jump measures the
 * rects, asks the script about the items and keeps the answers in mRows. Show then reads mRows to
 * find the rows in view, sizes the content and has those rows filled. The callbacks run in the
 * midst of this work and may change the list, hence the checks of IsOver behind them.
 */
#include "client/ui/lists/items/ScrollViewAutoWithRectItem.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::UI::Proper;

namespace Quillmark::Framework::UI_v2
{
static const auto rects = Describe<ItemTempleteRect>("Quillmark.Framework.UI_v2.ItemTempleteRect")
                              .Members<&ItemTempleteRect::Target, &ItemTempleteRect::Size>()
                              .Constructor();
static const auto description =
    Describe<ScrollViewAutoWithRectItem, ItemScroll>("Quillmark.Framework.UI_v2.ScrollViewAutoWithRectItem")
        .Members<&ScrollViewAutoWithRectItem::mArrangeType, &ScrollViewAutoWithRectItem::mSpacingHorizontal,
                 &ScrollViewAutoWithRectItem::mSpacingVertical, &ScrollViewAutoWithRectItem::mItemTempleteRects>()
        .Members<&ScrollViewAutoWithRectItem::SetUpdateFunction, &ScrollViewAutoWithRectItem::SetItemCount,
                 &ScrollViewAutoWithRectItem::UpdateItem, &ScrollViewAutoWithRectItem::JumpTo,
                 &ScrollViewAutoWithRectItem::JumpToEnd, &ScrollViewAutoWithRectItem::FindIndex,
                 &ScrollViewAutoWithRectItem::Clear, &ScrollViewAutoWithRectItem::Clean>();

bool ScrollViewAutoWithRectItem::SetUp()
{
    if (!HasContent()) return false;
    RectTransform *item = FindTemplate(&Content->Transform());
    if (!item) return false;
    Pin(*item, Spacing());
    mItemTempleteTransform = item;
    Run(mArrangeType, item->Size() * 2.0f);
    mItems.Use(ItemPool(&item->Owner(), &Content->MakeRect()));
    return true;
}

void ScrollViewAutoWithRectItem::SetUpdateFunction(const UpdateItemFunction &aFunc, const FuncIntInt &aRectFunc)
{
    mUpdateItemFunction = aFunc;
    mUpdateItemRectFunction = aRectFunc;
    mFilling.Renew();
    UpdateItem();
}

void ScrollViewAutoWithRectItem::SetItemCount(int32_t aCount)
{
    mCurrentItemCount = Checked(aCount, "SetItemCount");
    mRows.Forget();
}

void ScrollViewAutoWithRectItem::UpdateItem()
{
    mRows.Forget();
    if (IsReady()) UpdateContent(true);
}

void ScrollViewAutoWithRectItem::JumpTo(int32_t aIndex)
{
    if (!IsReady()) return;
    // The target is the row behind the item: item 2 brings the start of row 3 to the start of the
    // view, and -1 leads to the very start of the list.
    if (aIndex < mCurrentItemCount) return MoveToRow(aIndex + 1);
    Log::Warn(CallName("JumpTo") + " got item " + std::to_string(aIndex) + " of " + std::to_string(mCurrentItemCount));
    UpdateContent(true);
}

void ScrollViewAutoWithRectItem::JumpToEnd()
{
    if (IsReady() && mCurrentItemCount > 0) MoveToRow(mCurrentItemCount);
}

void ScrollViewAutoWithRectItem::MoveToRow(int32_t aIndex)
{
    mFilling.Do(
        [this, aIndex]
        {
            if (!UpdateRectSize()) return;
            // With ten rows of 100 and a view of 300 the view can start at 700 at most, so row 9
            // at 900 gives 700. A list shorter than the view stays at 0.
            const double end = std::max(mRows.Total() - ViewLength(), 0.0);
            MoveView(float(std::min(mRows.Start(std::clamp(aIndex, 0, mRows.Count())), end)));
            UpdateContent(true);
        });
}

void ScrollViewAutoWithRectItem::Clear()
{
    SetItemCount(0);
    ShowNothing();
    UpdateItem();
}

bool ScrollViewAutoWithRectItem::Clean()
{
    mUpdateItemFunction = nullptr;
    Clear();
    return true;
}

bool ScrollViewAutoWithRectItem::UpdateRectSize()
{
    if (mRows.AreKnown()) return true;
    // This entry keeps mLengths from being empty, which front() below and the fallback to rect 0
    // rely on.
    if (mItemTempleteRects.empty())
        mItemTempleteRects.push_back(std::make_shared<ItemTempleteRect>(ItemTempleteRect{mItemTempleteTransform}));
    mLengths.clear();
    for (const auto &rect : mItemTempleteRects)
    {
        // The gap is part of the length: a target of 90 with a spacing of 10 makes rows of 100. An
        // entry without a target keeps its Size, and a null one still takes a place in mLengths,
        // so that the script's indices go on matching.
        if (rect && rect->Target) rect->Size = rect->Target->Size() + Spacing();
        const float length = rect ? mAxis.Along(rect->Size) : 0;
        if (Proper(length) != length)
            Log::Warn(CallName("mItemTempleteRects") +
                      " has an entry without a length: " + std::to_string(mLengths.size()));
        mLengths.push_back(Proper(length));
    }
    mRows.Learn(mCurrentItemCount, mLengths.front(), [this](int32_t aIndex) { return UpdateItemRect(aIndex); });
    return !IsOver();
}

bool ScrollViewAutoWithRectItem::UpdateItemRect(int32_t aIndex)
{
    int32_t rect = 0;
    if (!mUpdateItemRectFunction ||
        !Ask("asked for the rect of item", aIndex, [&] { rect = mUpdateItemRectFunction(aIndex); }) || IsOver())
        return false;
    // With three rects the script may answer 0 to 2; 3 or -1 is taken as rect 0.
    if (rect < 0 || size_t(rect) >= mLengths.size())
    {
        if (mRows.IsFirstFault())
            Log::Warn(CallName("SetUpdateFunction") + ": the index[" + std::to_string(aIndex) +
                      "] return a invalid rect index[" + std::to_string(rect) + "].");
        rect = 0;
    }
    // The script that was just asked may have changed the list, so the index is checked against
    // the rows there are now.
    if (aIndex < mRows.Count()) mRows.Set(aIndex, mLengths[size_t(rect)]);
    return true;
}

bool ScrollViewAutoWithRectItem::Show(bool aForce)
{
    const bool isOrphaned = mUpdateItemFunction && mUpdateItemFunction.IsGone();
    // While the lengths are unknown, a pass goes on even if the view stands still.
    if (!aForce && (isOrphaned || (mRows.AreKnown() && !HasMoved(0)))) return true;
    if (aForce) mItems.Outdate();
    const bool isAsking = mRows.AreKnown(); // else `UpdateRectSize` asks about all
    if (!UpdateRectSize()) return false;

    NoteView();
    const double start = ViewStart(), end = start + ViewLength();
    const int32_t first = std::max(mRows.At(start) - 1, 0); // one more than is seen, at both ends
    int32_t behind = first;
    // The script is asked row by row, so the starts of later rows already follow from the new
    // lengths. The last row taken is the first that starts at or behind the view's end: rows of
    // 100 in a view of 300 from 0 give rows 0 to 3. A view that starts behind the whole list gets
    // none.
    for (bool isLast = start > mRows.Total(); behind < mRows.Count() && !isLast; ++behind)
    {
        isLast = mRows.Start(behind) >= end;
        if (isAsking) UpdateItemRect(behind);
        if (IsOver()) return false;
    }
    mAxis.SetLength(Content->MakeRect(), float(mRows.Total()));
    mItems.Keep(first, behind);
    if (IsOver()) return false;
    for (int32_t index = first; index < behind && !IsOver(); ++index)
        ShowItem(mItems, index, index, mAxis.PositionOf(float(mRows.Start(index)), mAxis.Across(Spacing())),
                 [&](SceneObject *aItem) { mUpdateItemFunction(index, aItem); });
    if (IsOver()) return false;
    mItems.Settle();
    return !IsOver();
}
}
