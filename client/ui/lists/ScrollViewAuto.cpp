/*
 * Shows a long list through the few items near the view, without being told how long the list is:
 * the update function answers for an index whether there is an item, and the first false ends the
 * list. The setters and jumps check IsReady before they touch the view, and UpdateContent then
 * places and fills the items and sizes the content. A pull past the known end calls the pull-more
 * function once it is let go. Scripts called on the way may start further updates, so a pass has
 * to test that it is still the current one.
 */
#include "client/ui/lists/ScrollViewAuto.h"

#include "client/core/Log.h"
#include "engine/animation/Animation.h"
#include "engine/core/Describe.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI_v2
{
static const auto description =
    Describe<ScrollViewAuto, ItemScroll>("Quillmark.Framework.UI_v2.ScrollViewAuto")
        .Members<&ScrollViewAuto::mArrangeType, &ScrollViewAuto::mLessOneLineToCentre, &ScrollViewAuto::mGroupItemCount,
                 &ScrollViewAuto::mSpacingHorizontal, &ScrollViewAuto::mSpacingVertical, &ScrollViewAuto::mItemFadein,
                 &ScrollViewAuto::mItemFadeinIntervalTime>()
        .Members<&ScrollViewAuto::SetUpdateFunction, &ScrollViewAuto::SetPullMoreFunction,
                 &ScrollViewAuto::SetUpdateProgressCallback, &ScrollViewAuto::UpdateItem, &ScrollViewAuto::JumpTo,
                 &ScrollViewAuto::JumpToEnd, &ScrollViewAuto::ShowEdgeItem, &ScrollViewAuto::FindIndex,
                 &ScrollViewAuto::PlayFadeInAnim, &ScrollViewAuto::Clean>();

bool ScrollViewAuto::SetUp()
{
    if (!HasParts()) return false;
    RectTransform *item = FindTemplate(&Content->Transform());
    if (!item) return false;
    if (Columns() != mGroupItemCount)
        Log::Warn(CallName("SetUp") + ": mGroupItemCount is " + std::to_string(mGroupItemCount) + ", and counts as " +
                  std::to_string(Columns()));
    mSpacing = {mSpacingHorizontal, mSpacingVertical};
    mItemSpaceSize = Pin(*item, mSpacing);
    Run(mArrangeType, mItemSpaceSize * 2.0f);
    mItems.Use(ItemPool(&item->Owner(), &Content->MakeRect()));
    return true;
}

void ScrollViewAuto::SetUpdateFunction(const ActionBoolIntObject &aFunc, bool aUpdate)
{
    mUpdateItemFunction = aFunc;
    // A pull on the former list must not count as let go on the new one, which would ask for more
    // at once.
    mPullMoreContent = false;
    if (IsReady() && aUpdate) UpdateContent(true);
}

void ScrollViewAuto::SetPullMoreFunction(const ActionVoid &aFunc)
{
    mPullMoreFunction = aFunc;
    IsReady();
}

void ScrollViewAuto::SetUpdateProgressCallback(const ActionVoid &aPreFunc, const ActionVoid &aPostFunc)
{
    mPreUpdateCallback = aPreFunc;
    mPostUpdateCallback = aPostFunc;
}

void ScrollViewAuto::UpdateItem(bool aForce)
{
    if (IsReady()) UpdateContent(aForce);
}

void ScrollViewAuto::JumpTo(int32_t aIndex)
{
    if (!IsReady()) return;
    // A negative index moves nothing, but the items in view are still filled again.
    if (aIndex >= 0) MoveView(float(LinesOf(aIndex) * double(LineLength())));
    UpdateContent(true);
}

// Goes to the end of what the last updates have found, which need not be the end of the list. With
// ten lines of 100 and a view of 300 the view starts at 700; a list shorter than the view stays at
// 0.
void ScrollViewAuto::JumpToEnd()
{
    if (!IsReady()) return;
    const int32_t count = mCurrentMaxItemIndex + 1;
    if (count > 0) MoveView(std::max(float(LinesOf(count) * double(LineLength()) - ViewLength()), 0.0f));
    UpdateContent(true);
}

// Brings an item cut off at either edge fully into view, and returns false for one that is not at
// an edge. With one column, lines of 100, a view of 300 and a start of 250, top is 2 and bottom is
// 5: item 2 moves the start to 200, item 5 to 6 * 100 - 300 = 300.
bool ScrollViewAuto::ShowEdgeItem(int32_t aIndex)
{
    if (!IsReady() || !mItems.At(aIndex)) return false;
    const double length = LineLength(), start = std::abs(ViewStart());
    const auto top = int64_t(start / length), bottom = int64_t((start + ViewLength()) / length);
    if (!mItems.At(top) || (aIndex != top && aIndex != bottom)) return false;
    MoveView(float(aIndex == top ? double(top) * length : std::max(double(bottom + 1) * length - ViewLength(), 0.0)));
    UpdateContent(false);
    return true;
}

void ScrollViewAuto::PlayFadeInAnim(int32_t aItemIndex)
{
    if (!mItemFadein) return Log::Warn("ScrollView: " + Name() + " not allow item fade in!");
    SceneObject *item = mItems.At(aItemIndex);
    if (!item) return;
    auto *animation = item->Get<Animation>();
    if (!animation) return Log::Warn("Play fadein anim failed! Can't find Animation in item!");
    // With mItemFadein set, UpdateContent passes false to Switch, so the item is switched on here,
    // before its animation plays.
    item->SetActive(true);
    animation->Stop("");
    animation->Play("item_fadein");
}

bool ScrollViewAuto::Clean()
{
    // The functions go even if the view is not ready, and before the forced update below, which
    // can then no longer reach the old scripts.
    mUpdateItemFunction = nullptr;
    mPullMoreFunction = mPreUpdateCallback = mPostUpdateCallback = nullptr;
    if (!IsReady()) return true;
    mItems.HideAll();
    MoveView(0);
    UpdateContent(true);
    return true;
}

bool ScrollViewAuto::UpdateItemContent(int32_t aIndex, SceneObject &aItem) const
{
    // Stays false if the function does not get to answer, and UpdateContent takes that as the end
    // of the list.
    bool isThere = false;
    Guard(
        [&] {
            return CallName("SetUpdateFunction") + ", whose function has ended the list at item " +
                   std::to_string(aIndex);
        },
        [&] { isThere = mUpdateItemFunction(aIndex, &aItem); });
    return isThere;
}

void ScrollViewAuto::Tell(const ActionVoid &aCallback, const char *aSetter) const
{
    Guard([&] { return CallName(aSetter); }, aCallback);
}

Vector2 ScrollViewAuto::PositionOf(int32_t aIndex) const
{
    const float across = mAxis.Across(mSpacing) + float(aIndex % Columns()) * mAxis.Across(mItemSpaceSize);
    return mAxis.PositionOf(LengthOf(aIndex / Columns()), across);
}

// A forced update fills the kept items again, an unforced one only those that are new to the view.
void ScrollViewAuto::UpdateContent(bool aForce)
{
    const float start = ViewStart(), length = LineLength();
    const int32_t columns = Columns();
    if (!aForce)
    {
        // A pull changes state without the view having to move by half a line, so it is tested on
        // its own.
        if (!HasMoved(length / 2) && IsPulled(mPullMoreContent) == mPullMoreContent) return;
        constexpr float TOUCHING = 0.1f;
        if (start < -TOUCHING && mItems.At(0)) return; // nothing else can come into view
        if (mUpdateItemFunction && mUpdateItemFunction.IsGone()) return;
    }
    // The scripts called below can start an update of their own; the tests of this number keep an
    // older pass from going on over the newer one's work.
    const uint32_t pass = Begin();
    Tell(mPreUpdateCallback, "SetUpdateProgressCallback");
    if (IsOver(pass)) return;

    const int32_t inView = int32_t(std::ceil(ViewLength() / length));
    // Leaves room for the lines added to first below, so that lines * columns still fits an
    // int32_t however far a script jumps.
    const double most = double(std::numeric_limits<int32_t>::max() / columns - inView - 4);
    const int32_t first = int32_t(std::clamp(std::trunc(double(start) / length) - 1, 0.0, most));
    int32_t lines = first + inView + 3;
    mItems.Keep(int64_t(first) * columns, int64_t(lines) * columns);
    mIsEndKnown = false;
    for (int32_t index = first * columns; index < lines * columns && !mIsEndKnown; ++index)
    {
        bool isNew;
        SceneObject &item = mItems.Take(index, index, isNew);
        Switch(item, !mItemFadein);
        // Items kept from a centred pass still stand in the middle of the view and need their
        // place in the list back.
        if (isNew || mLastUpdateMakeCentre) Place(item, PositionOf(index));
        if (isNew || aForce)
        {
            bool isThere = true;
            const auto fill = [&](int64_t aNumber, SceneObject &aItem)
            { isThere = UpdateItemContent(int32_t(aNumber), aItem); };
            if (!Fill(mItems, index, item, pass, fill)) return;
            mIsEndKnown = !isThere;
        }
        if (!mIsEndKnown)
        {
            mCurrentMaxItemIndex = index;
            continue;
        }
        // The list has become shorter, or a script has jumped too far.
        const bool isAllBehind = index == first * columns && first > 0;
        // If the very first item asked for is missing, the end lies somewhere before it and has to
        // be searched for; otherwise this index is the count itself. The item serves as scratch
        // for the search and is dropped below.
        const int32_t count = isAllBehind ? FindEnd(index, item, pass) : index;
        if (IsOver(pass)) return;
        lines = LinesOf(count);
        mItems.Drop(index);
        if (isAllBehind)
        {
            // Nothing is left to show in this pass, so the view goes back to the last lines and
            // the unforced update at the bottom fills them.
            MoveView(std::max(LengthOf(lines) - ViewLength(), 0.0f));
            Forget();
        }
    }
    mItems.Settle();

    const auto shown = int32_t(mItems.Count());
    // A pass asks for at least three lines, so no more than one line's items can be left only if
    // the list has ended there.
    mLastUpdateMakeCentre = mLessOneLineToCentre && first == 0 && shown > 0 && shown <= columns;
    if (mLastUpdateMakeCentre) MakeCentre();
    else
    {
        IsVertical = mAxis.IsVertical();
        IsHorizontal = !IsVertical;
        mAxis.SetLength(Content->MakeRect(), LengthOf(lines));
        mRoomBehind = mIsEndKnown ? 0 : ViewLength();
        // Too short to scroll: with a view of 300 and lines of 100, two lines turn scrolling off,
        // three do not. If the pass began further down, the first lines are still to be filled, by
        // the update at the bottom.
        if (mIsEndKnown && lines < inView)
        {
            IsVertical = IsHorizontal = false;
            if (ViewStart() != 0) MoveView(0);
            if (first > 0) Forget();
        }
    }
    // The new state is stored before any callback runs, so that an update started there does not
    // see the same release again. CanScroll rules out a pull that ended only because scrolling was
    // turned off.
    const bool isPulled = IsPulled(mPullMoreContent),
               isPulledBack = std::exchange(mPullMoreContent, isPulled) && !isPulled && CanScroll();
    Tell(mPostUpdateCallback, "SetUpdateProgressCallback");
    if (isPulledBack && !IsEnding())
    {
        StopMovement(); // or it would fly on from the end's pull once there is more behind it
        Tell(mPullMoreFunction, "SetPullMoreFunction");
    }
    if (!IsOver(pass)) UpdateContent(false); // where the view had to go elsewhere
}

// Halves the range between count, below which items are there, and aIndex, which is known to be
// missing; this needs a list without gaps. For 25 items and an aIndex of 40 it asks for 20, 30,
// 25, 23 and 24, and returns 25. If the pass ends midway the count is unfinished, so the caller
// tests IsOver before using it.
int32_t ScrollViewAuto::FindEnd(int32_t aIndex, SceneObject &aItem, uint32_t aPass) const
{
    int32_t count = 0;
    while (count < aIndex && !IsOver(aPass))
    {
        const int32_t middle = count + (aIndex - count) / 2;
        if (UpdateItemContent(middle, aItem)) count = middle + 1;
        else aIndex = middle;
    }
    return count;
}

bool ScrollViewAuto::IsPulled(bool aWasPulled) const
{
    if (!CanScroll()) return false;
    // Without a known end there is nothing to pull against, so the state stays as it was.
    if (!mIsEndKnown || !mUpdateItemFunction) return aWasPulled;
    // How far the view reaches past the content. At exactly half a line the former state holds, so
    // that the pull does not flicker: with lines of 100, 51 starts it and 49 ends it.
    const float inside = ViewStart() + ViewLength() - mAxis.Along(Content->MakeRect().Size()), half = LineLength() / 2;
    return aWasPulled ? inside >= half : inside > half;
}

void ScrollViewAuto::MakeCentre()
{
    IsVertical = IsHorizontal = false;
    RectTransform &content = Content->MakeRect();
    const Vector2 view = Window().Size();
    // The content takes the view's size, so that places reckoned within the view hold for the
    // items too.
    content.SetSize(view);
    content.SetAnchoredPosition({});
    const auto count = int32_t(mItems.Count());
    // The pass began at item 0, so the items shown are numbered from 0. Three items 100 wide in a
    // view 500 wide start at 100, 200 and 300.
    for (int32_t i = 0; i < count; ++i)
    {
        // Side by side across the list, in the middle of the view.
        const float along = (mAxis.Along(view) - LineLength()) / 2,
                    across = (mAxis.Across(view) + float(2 * i - count) * mAxis.Across(mItemSpaceSize)) / 2;
        if (SceneObject *item = mItems.At(i)) Place(*item, mAxis.PositionOf(along, across));
    }
}
}
