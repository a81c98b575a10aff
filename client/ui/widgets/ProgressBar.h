#pragma once

#include "engine/scene/IReused.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Image.h"

/// Shows a value from 0 to 1, at once or by running there: also through the whole bar again and again, as when somebody
/// rises by several levels. The two below show it by a `FILLED` or a `SLICED` image.
class ProgressBar : public Engine::Component, public Engine::IReused
{
public:
    using Callback = Engine::Delegate<void()>;

    // Scripts may set these in any order. The progress is shown at once, and another part with the frame.
    Engine::Image *Filled() const { return mFilled.Get(); }
    void SetFilled(Engine::Image *aFilled);
    /// Rides on the end of what is filled. Its parent has its pivot in the middle of the bar.
    Engine::RectTransform *RunGroup() const { return mRunGroup.Get(); }
    void SetRunGroup(Engine::RectTransform *aRunGroup);
    float Progress() const { return float(mProgress); }
    /// A bar that runs goes on from there.
    void SetProgress(float aProgress);
    /// Shows how far it is, by the parts that it has now.
    void ShowProgress();

    /// Runs to the target within so many seconds, but first over the end of the bar so many times. Tells each of these,
    /// and the end. With a delay, it waits for `ActiveProgressAnim`.
    void PlayProgressAnimation(int32_t aLoopCount, float aTarget, float aTime, bool aIsIncrease,
                               const Callback &aOnceCallback, const Callback &aEndCallback, bool aDelayActive);
    /// It is there at once, and tells nobody.
    void StopProgressAnimation();
    void OnReused() override { StopProgressAnimation(); }
    /// Otherwise it stands still.
    bool ActiveProgressAnim() const { return mMayRun; }
    void SetActiveProgressAnim(bool aActive);

    /// The picture that the bar is shown by, and what its offsets are when it is full. Copies take them over.
    Engine::Ref<Engine::Image> mMeasured;
    Engine::Vector2 mFilledOffsetMin{}, mFilledOffsetMax{};

    void OnCreate() override;
    void OnEnable() override { Run(); }
    void OnDisable() override { Stop(mRoutine); }
    void OnResized() override { ShowProgress(); }

protected:
    Engine::Ref<Engine::Image> mFilled;
    Engine::Ref<Engine::RectTransform> mRunGroup;

    virtual void UpdateProgressView() {}
    /// Of the whole bar along that axis: 0 across, 1 up.
    float Length(int aAxis) const;
    void MoveRunGroup(int aAxis) const;

private:
    void Measure();
    void Run();
    Engine::Routine Follow();
    void Advance();

    double mProgress = 1; // exact enough for bars that take days
    bool mIsReady = false, mIsShowing = false;

    bool mMayRun = false, mPlaying = false, mIncreasePlay = false;
    int64_t mRoutine = 0;
    float mPlayTarget = 1, mPlaySpeed = 0; // by the second, below 0 when it decreases
    int32_t mPlayLoopCount = 0;            // how often it will still run over its end
    Callback mOnceCallback, mEndCallback;
};

/// From left to right.
class ProgressBarHorizontal : public ProgressBar
{
protected:
    void UpdateProgressView() override;
};

/// From the top down if its image is `SLICED`, otherwise as that is filled.
class ProgressBarVertical : public ProgressBar
{
protected:
    void UpdateProgressView() override;
};
