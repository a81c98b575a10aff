/*
 * Moves one blend shape of a renderer through a fade in, a stay and a fade out. Update adds to a
 * running time and hands it to PlayStatic, which turns it into a weight. Play counts the plays and
 * decides whether the next one shows, and Stop sets weight, count and time back to zero.
 */
#include "client/world/characters/FacialAnimation.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework
{
static const auto description =
    Describe<FacialAnimation>("Quillmark.Framework.FacialAnimation")
        .Constructor<SkinnedRenderer *, int32_t, float, float, float, float, float, float, float, int32_t, int32_t>()
        .Derived<&FacialAnimation::BlendShapeIndex>()
        .Derived<&FacialAnimation::Length>()
        .Members<&FacialAnimation::Update, &FacialAnimation::PlayStatic, &FacialAnimation::Play,
                 &FacialAnimation::Stop>();

static float ToWeight(float aWeight) { return std::clamp(aWeight, 0.0f, 100.0f); }

// The end of the stay is kept as a sum: a fade in of 0.5 and a stay of 2 let the fade out start at
// 2.5.
FacialAnimation::FacialAnimation(SkinnedRenderer *aRenderer, int32_t aBlendShapeIndex, float aStartTime,
                                 float aFadeinTime, float aFadeinWeight, float aPlayingTime, float aPlayingWeight,
                                 float aFadeoutTime, float aFadeoutWeight, int32_t aShowCount, int32_t aHideCount)
    : mRenderer(aRenderer), mBlendShapeIndex(aBlendShapeIndex), mStartTime(aStartTime), mFadeinLength(aFadeinTime),
      mFadeoutLength(aFadeoutTime), mFadeinWeight(ToWeight(aFadeinWeight)), mPlayingWeight(ToWeight(aPlayingWeight)),
      mFadeoutWeight(ToWeight(aFadeoutWeight)), mFadeoutStartTime(aFadeinTime + aPlayingTime), mShowCount(aShowCount),
      mHideCount(aHideCount)
{
    SetWeight(0);
}

void FacialAnimation::SetWeight(float aWeight) const
{
    if (mRenderer) mRenderer->SetShapeWeight(mBlendShapeIndex, aWeight);
}

void FacialAnimation::Update(float aDelta)
{
    if (aDelta == 0) return;
    mTime += aDelta;
    PlayStatic(mTime);
}

void FacialAnimation::PlayStatic(float aTime)
{
    const float time = aTime - mStartTime;
    // Written so that NaN is turned away along with times before the start.
    if (!mActive || !(time >= 0)) return;
    // Once the end is ruled out, a fade divides only while time lies within it, so a fade of
    // length 0 never divides by zero.
    if (time > Length())
    {
        SetWeight(mFadeoutWeight);
        mActive = false;
    }
    else if (time < mFadeinLength) SetWeight(std::lerp(mFadeinWeight, mPlayingWeight, time / mFadeinLength));
    else if (time > mFadeoutStartTime)
        SetWeight(std::lerp(mPlayingWeight, mFadeoutWeight, (time - mFadeoutStartTime) / mFadeoutLength));
}

void FacialAnimation::Play()
{
    const int64_t round = int64_t(mShowCount) + mHideCount;
    if (round < 1) return;
    // With 2 shown and 1 hidden the count goes 1, 2, 3, 1, and the play with 3 is hidden.
    mLoopCount = int32_t(mLoopCount % round) + 1;
    mActive = mLoopCount <= mShowCount;
}

void FacialAnimation::Stop()
{
    SetWeight(0);
    mLoopCount = 0;
    mTime = 0;
}
}
