/*
 * Moves the list to a target place, at once or frame by frame, and snaps a cell into place when
 * the list has come to rest. Jumps and snaps get their target from `TargetOf` and pass through
 * `Jump` to `Tween`, which stores the arrival in `mArrival` and may leave the steps to `Glide`.
 * Each tween has a number: `Halt` raises `mTween`, and a glide with an older number stops by
 * itself. `OnUpdate` runs an arrival that was left over, then brings the layout up to date, and
 * lets `Watch` decide about a snap last.
 */
#include "client/ui/lists/slidewell/Slidewell.h"

#include "client/core/Log.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::Log;

namespace SlidewellUI::Slidewell
{
void Slidewell::JumpToDataIndex(int32_t aDataIndex, float aScrollerOffset, float aCellOffset, bool aUseSpacing,
                                TweenType aTweenType, float aTweenTime, const Told<> &aJumpComplete,
                                LoopJumpDirectionEnum aLoopJumpDirection)
{
    const auto jump = [=, this]
    {
        Halt();
        // Row 12 of 10 becomes row 9. With no rows it is row 0, for which `TargetOf` gives 0.
        const int32_t last = std::max(mPlaces.RowCount() - 1, 0), row = std::clamp(aDataIndex, 0, last);
        if (row != aDataIndex)
            Log::Warn(CallName("JumpToDataIndex") + " has got " + std::to_string(aDataIndex) + " of " +
                      std::to_string(mPlaces.RowCount()) + " rows: it goes to the nearest");
        Jump(TargetOf(row, aScrollerOffset, aCellOffset, aUseSpacing, aLoopJumpDirection), aTweenType, aTweenTime,
             aJumpComplete);
    };
    mFilling.Do(jump);
}

double Slidewell::TargetOf(int32_t aRow, float aScrollerOffset, float aCellOffset, bool aUseSpacing,
                           LoopJumpDirectionEnum aDirection) const
{
    const int32_t rows = mPlaces.RowCount();
    if (rows == 0) return 0;
    const double view = ScrollRectSize(), gap = aUseSpacing ? mLaidSpacing : 0;
    const bool isBetween = mPlaces.IsLoop() || (aRow > 0 && aRow < rows - 1);
    // A row with neighbours counts the gap on both sides, the first or last one of a list without
    // a loop only once. With length 100, gap 10, view 500 and both offsets 0.5 this is 0.5 * 120 -
    // 250 = -190; a cell that starts at 1000 then gives 810, less the gap 800, so its middle at
    // 1050 is the middle of the view.
    double offset = aCellOffset * (mPlaces.Length(aRow) + gap * (isBetween ? 2 : 1)) - view * aScrollerOffset;
    if (aScrollerOffset == 1) offset += Axis().IsVertical() ? padding.Bottom : padding.Right;

    if (!mPlaces.IsLoop())
    {
        const double last = LastStart(), target = offset + (aRow > 0 ? mPlaces.Start(aRow) : 0);
        // What is too near to the end for that comes to the end of the view.
        return std::clamp(target < last ? target - gap : mPlaces.Length(aRow) + last - view, 0.0, LastRest());
    }

    const int32_t middle = mPlaces.Middle() + aRow;
    const double target = mPlaces.Start(middle) + offset - gap;
    // Rounds to the nearest whole number of turns: with target 1200, a turn of 1000 and the list
    // at 2900, floor(1.7 + 0.5) = 2 turns lead to 3200, which is 300 away, not to 2200.
    if (aDirection == LoopJumpDirectionEnum::Closest)
        return target + std::floor((mPlace - target) / mPlaces.Turn() + 0.5) * mPlaces.Turn();
    // From the cell that is there now to the next one with that row, be it a whole turn away.
    const int32_t current = mPlaces.At(mPlace + view * aScrollerOffset + 0.0001);
    // `back` runs from 1 to `rows`, never 0, so the cell that is there now is not its own target.
    // With 5 rows and cell 12, row 4 gives 3: up to cell 9 or down to 14. Row 2, which is there
    // already, gives 5: up to 7 or down to 17.
    const int32_t back = (current - aRow + rows - 1) % rows + 1;
    const int32_t cell = aDirection == LoopJumpDirectionEnum::Up ? current - back : current + rows - back % rows;
    return target + double((cell - middle) / rows) * mPlaces.Turn();
}

void Slidewell::Jump(double aTarget, TweenType aTweenType, float aTweenTime, const Told<> &aJumpComplete)
{
    constexpr double SAME = 0.01;
    // A list that is as good as there starts no tween: it is put exactly in place and the callback
    // is told at once.
    if (std::abs(aTarget - mPlace) > SAME) return Tween(aTweenType, aTweenTime, mPlace, aTarget, aJumpComplete);
    MoveTo(aTarget);
    Tell(aJumpComplete);
}

void Slidewell::TweenPosition(TweenType aTweenType, float aTime, float aStart, float aEnd, const Told<> &aTweenComplete)
{
    const auto tween = [=, this]
    {
        Halt();
        Tween(aTweenType, aTime, aStart, aEnd, aTweenComplete);
    };
    mFilling.Do(tween);
}

void Slidewell::Tween(TweenType aTweenType, float aTime, double aStart, double aEnd, const Told<> &aTweenComplete)
{
    const uint32_t tween = ++mTween;
    mArrival = [=, this] { Arrive(tween, aEnd, aTweenComplete); };
    // A list that isn't active arrives at once too. `mArrival` is emptied before the call, so that
    // a tween started by the callback can store its own there.
    if (aTweenType != TweenType::immediate && aTime > 0 && IsActive())
        Start(Glide(tween, aTweenType, aTime, aStart, aEnd));
    else std::exchange(mArrival, nullptr)();
}

Routine Slidewell::Glide(uint32_t aTween, TweenType aTweenType, float aTime, double aStart, double aEnd)
{
    SetTweening(true);
    for (double elapsed = 0; elapsed < aTime && aTween == mTween;)
    {
        const double place = Ease(aTweenType, aStart, aEnd, elapsed / aTime);
        const auto move = [=, this]
        {
            // Some easings overshoot their end; without a loop the place is held at `LastRest`.
            // The number is compared here as well, so that no step moves the list after a halt.
            if (aTween == mTween) MoveTo(mPlaces.IsLoop() ? place : std::min(place, LastRest()));
        };
        mFilling.Do(move);
        elapsed += Time::UnscaledDelta();
        co_await NextFrame();
    }
    // The last step falls short of the end, as the loop stops once the time is up; `Arrive` puts
    // the list exactly there.
    if (aTween == mTween) mFilling.Do(std::exchange(mArrival, nullptr));
}

void Slidewell::Arrive(uint32_t aTween, double aEnd, const Told<> &aTweenComplete)
{
    MoveTo(aEnd);
    Refresh(); // scripts may mark the row that it has come to
    Tell(aTweenComplete);
    if (aTween == mTween) SetTweening(false); // otherwise a callback has stopped it, or sent it elsewhere
}

void Slidewell::SetTweening(bool aIsTweening)
{
    mIsTweening = aIsTweening;
    Tell(scrollerTweeningChanged, this, aIsTweening);
}

void Slidewell::Halt()
{
    // The number changes and the arrival goes before anybody is told, so a callback finds the old
    // tween already ended. Its completion is not told.
    ++mTween;
    mArrival = nullptr;
    mIsSnapJump = false;
    if (mView) mView->StopMovement();
    if (mIsTweening) SetTweening(false);
}

void Slidewell::Watch()
{
    if (!itemNearestEnable || !mIsLoaded || mViews.empty() || !Container()) return;
    const double place = Axis().ViewStart(*Container());
    // After `Reset` there is no earlier place, which differs from any, so the nearest cell is told
    // again.
    if (std::exchange(mWatched, place) != place)
    {
        const int32_t cell = mPlaces.At(mPlace + ScrollRectSize() * std::clamp(snapWatchOffset, 0.f, 1.f));
        mNearest = DataIndexOf(cell);
        if (SlidewellCellView *view = GetCellViewAtDataIndex(mNearest))
            Tell(scrollerNearestChanged, this, cell, mNearest, view);
    }
    // A drag sets this back to waiting. Once the list is slow enough the snap is due, and it stays
    // due while the checks below hold it back.
    if (mSnap == ESnap::WAITING && !mView->IsDragging() && std::abs(LinearVelocity()) <= snapVelocityThreshold)
    {
        if (GetCellViewAtDataIndex(mNearest)) mSnap = ESnap::DUE;
        else ClearSnapData();
    }
    if (mSnap != ESnap::DUE || !snapping || mIsSnapJump) return;
    const double end = ScrollSize(), tolerance = 0.01 + end * 1e-7;
    // At either end nothing snaps, or the first and last cells could be pulled away from where the
    // list rests. A horizontal list also needs a drag before it.
    const bool isBetween = mPlaces.IsLoop() || (mPlace > tolerance && mPlace < end - tolerance);
    if (isBetween && (Axis().IsVertical() || mHasDragged)) Snap();
}

void Slidewell::Snap()
{
    const auto snap = [this]
    {
        if (mPlaces.Count() == 0) return;
        Halt();
        // Has to follow `Halt`, which clears it. While it is set, `Watch` doesn't start the same
        // snap again with each frame.
        mIsSnapJump = true;
        mSnapCell = mPlaces.At(mPlace + ScrollRectSize() * std::clamp(snapWatchOffset, 0.f, 1.f));
        Jump(TargetOf(DataIndexOf(mSnapCell), snapJumpToOffset, snapCellCenterOffset, snapUseCellSpacing,
                      LoopJumpDirectionEnum::Closest),
             snapTweenType, snapTweenTime, Bind(this, &Slidewell::EndSnap));
    };
    mFilling.Do(snap);
}

void Slidewell::EndSnap()
{
    mIsSnapJump = false;
    mSnap = ESnap::DONE;
    const int32_t row = DataIndexOf(mSnapCell);
    Tell(scrollerSnapped, this, mSnapCell, row, GetCellViewAtDataIndex(row));
}

void Slidewell::ClearSnapData()
{
    mSnap = ESnap::WAITING;
    mHasDragged = false;
}

void Slidewell::OnBeginDrag(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    Tell(onBeginDragDelegate);
    ClearSnapData();
    // Set after `ClearSnapData`, which would clear it.
    mHasDragged = itemNearestEnable;
    Halt();
}

void Slidewell::OnEndDrag(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) Tell(onEndDragDelegate);
}

// With each frame

void Slidewell::OnEnable()
{
    if (!SetUp()) return;
    mView->OnChanged.Keep(Bind(this, &Slidewell::Follow));
    mMustShow = true;
}

void Slidewell::OnDisable()
{
    if (mView) mView->OnChanged.Remove(Bind(this, &Slidewell::Follow));
    // Copied first, because `Halt` drops it.
    const Told<> arrival = mArrival;
    Halt();
    mArrival = arrival; // left for `OnUpdate`: it is at its goal when it is seen again
}

void Slidewell::OnDestroy() { ++mTween; }

void Slidewell::OnUpdate()
{
    if (!mView || !Container()) return;
    // `Follow` isn't bound while the list is disabled, so the content's place is read afresh
    // before anything relies on it.
    if (mMustShow) Track();
    if (mArrival && !mIsTweening) mFilling.Do(std::exchange(mArrival, nullptr));
    // At most one of these runs in a frame, the most thorough first. If `loopWhileDragging` is
    // off, the loop ends and returns with each drag, and `Resize` runs both times.
    if (mIsLoaded && spacing != mLaidSpacing) ReloadData(NormalizedScrollPosition());
    else if (mMustReload) ReloadData();
    else if (IsLooping() != mLaidLoop || (mLaidLoop && ScrollRectSize() != mLaidSize)) Resize();
    else if (mMustShow) mFilling.Do([this] { Show(); });
    if (scrollbarVisibility != mShownVisibility) ShowScrollbar();
    Watch();
    const bool isScrolling = LinearVelocity() != 0;
    if (std::exchange(mIsScrolling, isScrolling) != isScrolling) Tell(scrollerScrollingChanged, this, isScrolling);
}

void Slidewell::OnLateUpdate()
{
    if (!mView || !Container()) return;
    const float speed = LinearVelocity();
    if (maxVelocity > 0 && std::abs(speed) > maxVelocity)
        mView->Velocity += Axis().Size(std::copysign(maxVelocity, speed) - speed, 0);
}
}
