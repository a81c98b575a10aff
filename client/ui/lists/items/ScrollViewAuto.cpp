/*
 * Shows a grid whose length nobody states: the script's function fills an item by index, and its
 * false marks the end. The public calls move the view and ask for a pass. In Show, a pass picks
 * the lines around the view, ShowLines fills them up to the end, GiveRoom fits the content to
 * them, and a pull that was let go asks for more. ShowLines sets mIsEndKnown and
 * mCurrentMaxItemIndex, on which GiveRoom, IsPulled and JumpToEnd rely. Scripts run in the midst
 * of this, so the steps ask IsOver after calling them.
 */
#include "client/ui/lists/items/ScrollViewAuto.h"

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
    if (!HasContent()) return false;
    RectTransform *item = FindTemplate(&Content->Transform());
    if (!item) return false;
    // At least 1, since indices are divided by it.
    mColumns = Checked(mGroupItemCount, "mGroupItemCount", 1, 1000);
    mSpacing = {Quillmark::UI::Finite(mSpacingHorizontal), Quillmark::UI::Finite(mSpacingVertical)};
    mItemSpaceSize = Pin(*item, mSpacing, LEAST_ROOM);
    Run(mArrangeType, mItemSpaceSize * 2.0f);
    mItems.Use(ItemPool(&item->Owner(), &Content->MakeRect()));
    return true;
}

void ScrollViewAuto::SetUpdateFunction(const ActionBoolIntObject &aFunc, bool aUpdate)
{
    mUpdateItemFunction = aFunc;
    mFilling.Renew();
    // A pull noted under the former function must not call for more once it is let go under this
    // one.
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
    // A negative index leaves the view where it is, and its items are still filled anew.
    if (aIndex >= 0) MoveView(float(LinesOf(aIndex) * double(LineLength())));
    UpdateContent(true);
}

void ScrollViewAuto::JumpToEnd()
{
    if (!IsReady()) return;
    const int32_t count = mCurrentMaxItemIndex + 1;
    // Goes by the last item that a pass has found, which need not be the list's last. 10 items in
    // one column, with lines of 100 and a view of 450, give 1000 - 450 = 550; 3 items would give
    // less than 0, and the view stays at the start.
    if (count > 0) MoveView(std::max(float(LinesOf(count) * double(LineLength()) - ViewLength()), 0.0f));
    UpdateContent(true);
}

bool ScrollViewAuto::ShowEdgeItem(int32_t aIndex)
{
    if (!IsReady() || !mItems.At(aIndex)) return false;
    const double length = LineLength(), start = std::abs(ViewStart());
    const auto top = int64_t(start / length), bottom = int64_t((start + ViewLength()) / length);
    if (!mItems.At(top) || (aIndex != top && aIndex != bottom)) return false;
    // The top line moves to the view's start, the bottom one to its end. In one column with lines
    // of 100 and a view of 450 from 130, item 1 brings the view to 100, and item 5 brings it to
    // 600 - 450 = 150.
    MoveView(float(aIndex == top ? double(top) * length : std::max(double(bottom + 1) * length - ViewLength(), 0.0)));
    UpdateContent(false);
    return true;
}

void ScrollViewAuto::PlayFadeInAnim(int32_t aItemIndex)
{
    if (!mItemFadein) return Log::Warn("ScrollView: " + Name() + " not allow item fade in!");
    const auto play = [this, aItemIndex]
    {
        SceneObject *item = mItems.At(aItemIndex);
        if (!item) return;
        auto *animation = item->Get<Animation>();
        if (!animation) return Log::Warn("Play fadein anim failed! Can't find Animation in item!");
        // With mItemFadein, ShowLines leaves new items switched off, so this is what makes them
        // visible.
        item->SetActive(true);
        animation->Stop("");
        animation->Play("item_fadein");
    };
    if (mFilling.IsOver()) mFilling.Do(play); // a script may just have asked for that item
    else play();
}

bool ScrollViewAuto::Clean()
{
    // The functions are let go before the forced pass, so that it no longer reaches the scripts
    // that set them.
    mUpdateItemFunction = nullptr;
    mPullMoreFunction = mPreUpdateCallback = mPostUpdateCallback = nullptr;
    if (!IsReady()) return true;
    MoveView(0);
    UpdateContent(true);
    return true;
}

bool ScrollViewAuto::Fill(int32_t aIndex, SceneObject &aItem) const
{
    // Stays false if the function fails, so an error ends the list at this item just as an answer
    // of false does.
    bool isThere = false;
    mFilling.Begin(aItem, aIndex);
    Ask("which ends the list here, at item", aIndex, [&] { isThere = mUpdateItemFunction(aIndex, &aItem); });
    return isThere;
}

void ScrollViewAuto::Tell(const ActionVoid &aCallback, const char *aSetter) const
{
    Guard([&] { return CallName(aSetter); }, aCallback);
}

Vector2 ScrollViewAuto::PositionOf(int32_t aIndex) const
{
    const float across = mAxis.Across(mSpacing) + float(aIndex % mColumns) * mAxis.Across(mItemSpaceSize);
    return mAxis.PositionOf(LengthOf(aIndex / mColumns), across);
}

bool ScrollViewAuto::IsDue() const
{
    if (mUpdateItemFunction && mUpdateItemFunction.IsGone()) return false;
    constexpr float TOUCHING = 0.1f;
    if (ViewStart() < -TOUCHING && mItems.At(0)) return false; // nothing else can come into view
    // A pull that begins or ends needs a pass even if the view has moved by less than half a line.
    return HasMoved(LineLength() / 2) || IsPulled() != mPullMoreContent;
}

bool ScrollViewAuto::Show(bool aForce)
{
    if (!aForce && !IsDue()) return true;
    if (aForce) mItems.Outdate();
    // Noted before the first callback, so that a script which moves the view during the pass is
    // noticed by IsDue at the end.
    NoteView();
    Tell(mPreUpdateCallback, "SetUpdateProgressCallback");
    if (IsOver()) return false;

    // One line before the view and two behind it, as it can move by half of one before the next pass.
    const auto inView = int32_t(std::ceil(std::max(ViewLength() / LineLength(), 0.0f)));
    // Keeps the end line times mColumns within int32_t, however far the view has been sent.
    const double most = double(std::numeric_limits<int32_t>::max() / mColumns - inView - 4);
    const auto first = int32_t(std::clamp(std::trunc(double(ViewStart()) / LineLength()) - 1, 0.0, most));
    int32_t end = first + inView + 3;
    if (!ShowLines(first, end)) return false;
    GiveRoom(first, end, inView);

    // More is asked for when a pull ends, not when it begins: one pass notes it in
    // mPullMoreContent, and a later one finds it gone. The new state is stored before any callback
    // runs, so a script that causes another pass can't set off the same release twice.
    const bool isPulled = IsPulled(), isBack = std::exchange(mPullMoreContent, isPulled) && !isPulled && CanScroll();
    Tell(mPostUpdateCallback, "SetUpdateProgressCallback");
    if (isBack && !IsEnding())
    {
        StopMovement(); // or it would fly on from the end's pull once there is more behind it
        Tell(mPullMoreFunction, "SetPullMoreFunction");
    }
    if (!IsOver() && IsDue()) UpdateContent(false); // the view has been sent elsewhere meanwhile
    return true;
}

bool ScrollViewAuto::ShowLines(int32_t aFirst, int32_t &aEnd)
{
    const int32_t firstIndex = aFirst * mColumns, endIndex = aEnd * mColumns;
    mItems.Keep(firstIndex, endIndex);
    if (IsOver()) return false;
    mIsEndKnown = false;
    for (int32_t index = firstIndex; index < endIndex; ++index)
    {
        bool isNew;
        SceneObject &item = mItems.Take(index, index, isNew);
        // With a fade-in, a new item stays off until PlayFadeInAnim; one that is already shown
        // keeps its state.
        if (isNew || !mItemFadein) Switch(item, !mItemFadein);
        // After a centred pass even old items lie in the middle of the view, and must return to
        // the grid.
        if (isNew || mLastUpdateMakeCentre) Place(item, PositionOf(index));
        // An item that is up to date counts as there without asking the script, so a list that has
        // become shorter shows it here only after a forced pass or at new items.
        const bool isThere = !isNew || Fill(index, item);
        if (IsOver()) return false;
        if (isThere)
        {
            mCurrentMaxItemIndex = index;
            continue;
        }

        mIsEndKnown = true;
        aEnd = LinesOf(index);
        mItems.Drop(index);
        if (IsOver()) return false;
        if (index == firstIndex && aFirst > 0)
        {
            // The list has become shorter, or a script has jumped too far.
            aEnd = LinesOf(FindEnd(index, item));
            if (IsOver()) return false;
            MoveView(std::max(LengthOf(aEnd) - ViewLength(), 0.0f));
            // The lines shown were chosen for the old place; this makes IsDue in Show ask for a
            // pass at the new one.
            Forget();
        }
        break;
    }
    mItems.Settle();
    return !IsOver();
}

void ScrollViewAuto::GiveRoom(int32_t aFirst, int32_t aEnd, int32_t aInView)
{
    const auto shown = int32_t(mItems.Count());
    // Centred if all that is shown fits one line at the list's start.
    mLastUpdateMakeCentre = mLessOneLineToCentre && aFirst == 0 && shown > 0 && shown <= mColumns;
    if (mLastUpdateMakeCentre) return MakeCentre();
    // With lines of 100 and a view of 450, inView is 5: 4 lines fit and don't scroll, while 5 take
    // 500 and do.
    const bool isShort = mIsEndKnown && aEnd < aInView;
    IsVertical = mAxis.IsVertical() && !isShort;
    IsHorizontal = !mAxis.IsVertical() && !isShort;
    mAxis.SetLength(Content->MakeRect(), LengthOf(aEnd));
    // Until the end is known, a view's length of extra room lets the player move on, which brings
    // up the next lines.
    mRoomBehind = mIsEndKnown ? 0 : ViewLength();
    if (!isShort || ViewStart() == 0) return;
    MoveView(0);
    // The pass has left out the first lines, which the view now shows.
    if (aFirst > 0) Forget();
}

int32_t ScrollViewAuto::FindEnd(int32_t aIndex, SceneObject &aItem) const
{
    int32_t count = 0;
    // Halves the range: all below count are there, and aIndex isn't. This needs a function that
    // says yes up to the end and no from there on. From 20 with 12 items it asks for 10, 15, 13,
    // 12 and 11, and gives 12.
    while (count < aIndex && !IsOver())
    {
        const int32_t middle = count + (aIndex - count) / 2;
        if (Fill(middle, aItem)) count = middle + 1;
        else aIndex = middle;
    }
    return count;
}

bool ScrollViewAuto::IsPulled() const
{
    if (!CanScroll()) return false;
    // Without a known end there is nothing to pull against, so the last state stands.
    if (!mIsEndKnown || !mUpdateItemFunction) return mPullMoreContent;
    const float inside = ViewStart() + ViewLength() - mAxis.Along(Content->MakeRect().Size()), half = LineLength() / 2;
    // Exactly half a line beyond the end keeps the state as it was, so a view resting there
    // doesn't switch to and fro. With lines of 100, a content of 1000 and a view of 450 from 610,
    // 60 is beyond the end and counts as pulled.
    return mPullMoreContent ? inside >= half : inside > half;
}

void ScrollViewAuto::MakeCentre()
{
    IsVertical = IsHorizontal = false;
    RectTransform &content = Content->MakeRect();
    const Vector2 view = mAxis.ViewSize(Window());
    // The content takes the view's size and place, so that positions in it are positions in the
    // view.
    content.SetSize(view);
    content.SetAnchoredPosition({});
    const auto count = int32_t(mItems.Count());
    for (int32_t i = 0; i < count; ++i)
    {
        // Side by side across the list, in the middle of the view.
        const float along = (mAxis.Along(view) - LineLength()) / 2,
                    across = (mAxis.Across(view) + float(2 * i - count) * mAxis.Across(mItemSpaceSize)) / 2;
        if (SceneObject *item = mItems.At(i)) Place(*item, mAxis.PositionOf(along, across));
    }
}
}
