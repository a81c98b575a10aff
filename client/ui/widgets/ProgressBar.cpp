/*
 * Turns a progress from 0 to 1 into the length of an image, and can run it there over time. Every
 * change goes through ShowProgress, which measures a new image and then lets the subclass draw. A
 * run is set up by PlayProgressAnimation, started by Run, and moved on by Advance once a frame
 * until it reaches its target. Running needs three things at once: a play under way, permission by
 * SetActiveProgressAnim, and an active object.
 */
#include "client/ui/widgets/ProgressBar.h"

#include "client/ui/widgets/CallBack.h"
#include "engine/core/AsPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<ProgressBar, Component>("ProgressBar")
        .Property<&ProgressBar::Filled, &ProgressBar::SetFilled>("mFilled")
        .Property<&ProgressBar::RunGroup, &ProgressBar::SetRunGroup>("mRunGroup")
        .Members<&ProgressBar::mMeasured, &ProgressBar::mFilledOffsetMin, &ProgressBar::mFilledOffsetMax,
                 &ProgressBar::PlayProgressAnimation, &ProgressBar::StopProgressAnimation>()
        .Defaults<&ProgressBar::PlayProgressAnimation>({true, nullptr, nullptr, false})
        .Property<&ProgressBar::Progress, &ProgressBar::SetProgress>()
        .Property<&ProgressBar::ActiveProgressAnim, &ProgressBar::SetActiveProgressAnim>();
static const auto horizontal = Describe<ProgressBarHorizontal, ProgressBar>("ProgressBarHorizontal");
static const auto vertical = Describe<ProgressBarVertical, ProgressBar>("ProgressBarVertical");

/// Those with another part, which a script may still be putting together.
static std::vector<Ref<ProgressBar>> changed;

static void ShowChanged()
{
    // Takes the list away first, so that a bar which is queued meanwhile waits for the next round
    // and does not disturb this loop.
    for (const Ref<ProgressBar> &bar : std::exchange(changed, {}))
        if (bar) bar->ShowProgress();
}
static const bool registered = (Frame::On(EPhase::FOLLOWERS, &ShowChanged), true);

void ProgressBar::SetFilled(Image *aFilled)
{
    mFilled = aFilled;
    // Before OnCreate there is nothing to queue, as that shows the bar anyway.
    if (mIsReady) changed.push_back(this);
}

void ProgressBar::SetRunGroup(RectTransform *aRunGroup)
{
    mRunGroup = aRunGroup;
    if (mIsReady) changed.push_back(this);
}

void ProgressBar::OnCreate()
{
    mIsReady = true;
    ShowProgress();
}

void ProgressBar::SetProgress(float aProgress)
{
    mProgress = AsPart(aProgress);
    ShowProgress();
}

void ProgressBar::ShowProgress()
{
    // What is shown may be the bar's own rect, whose change brings us here again.
    if (!mIsReady || !mFilled || std::exchange(mIsShowing, true)) return;
    // Must come before the view is updated, which reckons from the full offsets.
    if (mMeasured != mFilled) Measure();
    UpdateProgressView();
    mIsShowing = false;
}

// Gives the former image its full length back, then takes the present offsets of the new one as
// those of a full bar.
void ProgressBar::Measure()
{
    if (mMeasured && mMeasured->Kind() == Image::EKind::SLICED) // it is shorter than the full bar
    {
        mMeasured->Rect().SetOffsetMin(mFilledOffsetMin);
        mMeasured->Rect().SetOffsetMax(mFilledOffsetMax);
    }
    mMeasured = mFilled;
    mFilledOffsetMin = mFilled->Rect().OffsetMin();
    mFilledOffsetMax = mFilled->Rect().OffsetMax();
}

float ProgressBar::Length(int aAxis) const
{
    const RectTransform &rect = mFilled->Rect();
    if (mFilled->Kind() != Image::EKind::SLICED) return rect.Size()[aAxis]; // the others are never cut
    // Adds back what the progress has cut off. A bar of 200 at a quarter has its edge drawn in by
    // 150, so 50 + 150 is 200 again.
    const Vector2 cut = mFilledOffsetMax - rect.OffsetMax() + rect.OffsetMin() - mFilledOffsetMin;
    return (rect.Size() + cut)[aAxis];
}

void ProgressBar::MoveRunGroup(int aAxis) const
{
    if (!mRunGroup) return;
    Vector3 place = mRunGroup->LocalPosition();
    // Measured from the middle of the bar: at 0.75 of 200 it is 50 beyond it.
    place[aAxis] = Length(aAxis) * (Progress() - 0.5f);
    mRunGroup->SetLocalPosition(place);
}

void ProgressBar::PlayProgressAnimation(int32_t aLoopCount, float aTarget, float aTime, bool aIsIncrease,
                                        const Callback &aOnceCallback, const Callback &aEndCallback, bool aDelayActive)
{
    constexpr float LEAST_TIME = 0.1f;
    mPlayLoopCount = std::max(aLoopCount, 0);
    mPlayTarget = AsPart(aTarget);
    // A target beyond the end is run to as fast as if it was there.
    const float target = aIsIncrease ? std::max(0.0f, aTarget) : std::min(1.0f, aTarget);
    const float loops = float(mPlayLoopCount) * (aIsIncrease ? 1.0f : -1.0f);
    // The whole way by the time: from 0.5 over the end twice to 0.25 in 2 seconds is (0.25 + 2 -
    // 0.5) / 2 = 0.875 a second. The least time keeps a time of 0 from dividing by zero.
    mPlaySpeed = (target + loops - Progress()) / std::max(LEAST_TIME, aTime);
    mIncreasePlay = aIsIncrease;
    mOnceCallback = aOnceCallback;
    mEndCallback = aEndCallback;
    mPlaying = true;
    SetActiveProgressAnim(!aDelayActive);
}

void ProgressBar::StopProgressAnimation()
{
    if (!std::exchange(mPlaying, false)) return;
    // Dropped before the progress is set, so that nobody is told.
    mOnceCallback = mEndCallback = nullptr;
    SetProgress(mPlayTarget);
}

void ProgressBar::SetActiveProgressAnim(bool aActive)
{
    mMayRun = aActive;
    Run();
}

void ProgressBar::Run()
{
    // Ends the former routine first, otherwise two of them would advance the bar in the same
    // frame.
    Stop(mRoutine);
    if (mPlaying && mMayRun && IsActive()) mRoutine = Start(Follow());
}

Routine ProgressBar::Follow()
{
    for (co_await NextFrame(); mPlaying && mMayRun; co_await NextFrame()) Advance();
}

void ProgressBar::Advance()
{
    double value = mProgress + double(Time::Delta() * mPlaySpeed);
    // A target that lies the other way, such as 0.2 when increasing from 0.5 without loops, counts
    // as reached, and the bar jumps there.
    const bool hasWay = mIncreasePlay ? mPlaySpeed > 0 : mPlaySpeed < 0;
    const auto isAt = [&](float aGoal) { return !hasWay || (mIncreasePlay ? value >= aGoal : value <= aGoal); };
    if (mPlayLoopCount > 0 && isAt(mIncreasePlay ? 1 : 0))
    {
        --mPlayLoopCount;
        // Begins again at the other end before the callback, which thus sees the new progress. At
        // most one end is crossed in a frame.
        SetProgress(mIncreasePlay ? 0 : 1);
        const int64_t routine = mRoutine;
        CallBack(*this, mOnceCallback);
        if (!mPlaying || routine != mRoutine) return; // it stopped the bar, or sent it elsewhere
        value = mProgress;
    }
    if (mPlayLoopCount > 0 || !isAt(mPlayTarget))
    {
        // Not by SetProgress, whose float would swallow small steps: over ten days at 60 frames a
        // second a step is about 2e-8, too little to change a float near 1.
        mProgress = value;
        return ShowProgress();
    }
    mPlaying = false;
    SetProgress(mPlayTarget);
    // The play is over and the callback taken out before it is called, so it may start another
    // play with an end of its own.
    CallBack(*this, std::exchange(mEndCallback, nullptr));
}

void ProgressBarHorizontal::UpdateProgressView()
{
    const float left = (1 - Progress()) * Length(0);
    if (mFilled->Kind() == Image::EKind::FILLED) mFilled->SetFillAmount(Progress());
    else if (mFilled->Kind() == Image::EKind::SLICED) mFilled->Rect().SetOffsetMax(mFilledOffsetMax - Vector2(left, 0));
    MoveRunGroup(0);
}

void ProgressBarVertical::UpdateProgressView()
{
    const float left = (1 - Progress()) * Length(1);
    // Raises the lower edge, so that what is left hangs from the top.
    if (mFilled->Kind() == Image::EKind::SLICED) mFilled->Rect().SetOffsetMin(mFilledOffsetMin + Vector2(0, left));
    if (mFilled->Kind() != Image::EKind::FILLED) return;
    mFilled->SetFillAmount(Progress());
    MoveRunGroup(1);
}
